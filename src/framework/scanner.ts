import { selectAll, selectAtClick } from '@/core/typing'
import { openPages } from './pageStack'
import { PAUSE, keyOf, readTyped, type TypedCode, type TypedKey } from './typedCode'

/*
 * A scanner types like a keyboard: its code goes to whatever has the focus, and the Enter at its end presses that.
 * Here a code stays in a field for a text. Any other presses nothing, changes no amount, and goes to the search that
 * is in use, or to the topmost page that takes codes.
 */

/** What a page does with scanned codes. */
export interface CodeTaker {
  /**
   * Gets also those that are scanned while another page lies over it, and what a hand has typed outside of all
   * fields.
   */
  take(code: string, isScanned: boolean): void
  /** Gives the focus to where codes are typed while the page is seen. */
  focus?(): void
}

/** Some scanners end a code twice, sooner than people do. */
const TWICE = 100
/** So long a hand may take for the next digit of an amount. */
const HAND = 1000

/** What is being typed. */
let typed: TypedKey[] = []
let last = 0
/** When something typed has ended. */
let ended = -TWICE
/** When an amount has got its last digit, and is not done yet. */
let counted = -HAND
/** The last code that has stayed in a field. The next of its kind may be put under it. */
let kept = ''
/** The search that was used last. */
let search: HTMLInputElement | undefined

const isField = (place: Element) =>
  place.matches('input:not([type=checkbox]):not([type=radio]), textarea')
/** A field that is marked so keeps no code. */
const isCodeFree = (place: HTMLElement) => 'codefree' in place.dataset
const isSearch = (place: HTMLInputElement) => place.type === 'search'
const isSeen = (place?: HTMLElement) => !!place?.getClientRects().length

const isTyping = (now = performance.now()) =>
  (typed.length && now - last < PAUSE) ||
  (now - counted < HAND && document.activeElement?.matches('[data-codefree]'))

/** Until no code is under way, and nobody types an amount: half of either may stand there. */
export async function typingEnded() {
  while (isTyping()) await new Promise((go) => setTimeout(go, 20))
}

function write(place: HTMLInputElement, text: string) {
  place.value = text
  place.dispatchEvent(new Event('input'))
}

/** Puts back what stood in the fields before a code; in an amount the next key takes its place. */
function putBack({ before }: TypedCode) {
  for (const [place, text] of before) {
    if (!isField(place)) continue
    write(place, text)
    // In others this would take the focus.
    if (!isCodeFree(place) || place !== document.activeElement) continue
    place.select()
    selectAtClick(place)
  }
}

/** Without words it is a number, or the name of one. */
const HAS_WORDS = /\p{Script=Han}/u
/** Words that ask for a number. */
const AWAITS_NUMBER = /[号码:：]\s*$/

/** Whether a scanned code stays in the field that it was typed into. Goods behind a remark belong on the bill. */
function stays({ text, before }: TypedCode, place: HTMLInputElement) {
  if (before.size > 1 || !isField(place) || isCodeFree(place) || isSearch(place)) return false
  const words = before.get(place)!
  const isListed = kept.length === text.length && words.trimEnd().endsWith(kept)
  const isAsked = AWAITS_NUMBER.test(words) || isListed
  const isForBill = /^\d{8,14}$/.test(text) && HAS_WORDS.test(words) && !isAsked
  return !isForBill || !openPages.at(-1)?.codes
}

const taker = () => [...openPages].reverse().find(({ codes }) => codes)?.codes

/** The search that was used last; where no page takes codes any that is seen will do. */
function findSearch() {
  if (isSeen(search)) return search
  const all = document.querySelectorAll<HTMLInputElement>('input[type=search]')
  return taker() ? undefined : [...all].find(isSeen)
}

function deliver(code: string) {
  const place = findSearch()
  if (!place) return taker()?.take(code, true)
  write(place, code)
  place.form?.dispatchEvent(new Event('submit', { cancelable: true }))
}

/** Does in a field what Enter does, for a scanner that has pressed Tab. */
function pressEnter(place: HTMLInputElement) {
  // It is not the second one of the code before.
  ended = -TWICE
  const enter = { key: 'Enter', bubbles: true, cancelable: true }
  const isLeft = place.dispatchEvent(new KeyboardEvent('keydown', enter))
  if (isLeft && place.matches('textarea')) write(place, `${place.value}\n`)
}

/** Deals with what was typed. Answers whether the key that ends it does nothing more. */
function settle(code: TypedCode, { key }: KeyboardEvent, place: HTMLInputElement) {
  if (!code.isScanned) {
    if (isField(place)) return false
    taker()?.take(code.text, false)
  } else if (stays(code, place)) {
    kept = code.text
    // Who signs in tabs on, however quickly.
    if (key !== 'Tab' || place.form) return false
    pressEnter(place)
  } else {
    putBack(code)
    deliver(code.text)
  }
  return true
}

function end(event: KeyboardEvent, place: HTMLInputElement) {
  const code = typed.length ? readTyped(typed, event.timeStamp - last) : undefined
  typed = []
  counted = -HAND
  const isOurs = code ? settle(code, event, place) : event.timeStamp - ended < TWICE
  if (code) ended = event.timeStamp
  if (!isOurs) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

function hear(event: KeyboardEvent) {
  const key = keyOf(event)
  const isTyped = key.length === 1
  // The Shift of a capital letter ends no code.
  if (!isTyped && key !== 'Enter') return
  const { timeStamp, repeat: isHeld } = event
  const place = event.target as HTMLInputElement
  if (timeStamp - last > PAUSE) typed = []
  // The space bar presses a button; no code begins with it.
  if (!typed.length && key === ' ') return
  if (!isTyped) end(event, place)
  else {
    if (!isField(place)) {
      if (typed.length) event.preventDefault()
      else openPages.at(-1)?.codes?.focus?.()
    }
    typed.push({ key, after: timeStamp - last, place, text: place.value, isHeld })
  }
  last = timeStamp
}

/** Remembers a search that is used. A code that is typed into it takes the place of the last one. */
function useSearch(event: Event) {
  const place = event.target as HTMLInputElement
  if (!isSearch(place)) return
  search = place
  if (/^\d+$/.test(place.value)) selectAll(event)
}

/** Phones tell of no key, but of what it has typed. */
function count({ target, isTrusted }: Event) {
  if (isTrusted && isCodeFree(target as HTMLElement)) counted = performance.now()
}

/** Listens from now on. */
export function readScanner() {
  document.addEventListener('keydown', hear, true)
  document.addEventListener('input', count)
  document.addEventListener('focusin', useSearch)
}
