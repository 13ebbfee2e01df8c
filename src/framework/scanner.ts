import { openPages } from './pageStack'

/*
 * A scanner types like a keyboard: its code goes to whatever has the focus, and the Enter at its end presses that.
 * Here a code stays in a field for a text. Any other presses nothing, changes no amount, and goes to the topmost page
 * that takes codes.
 */

/** What a page does with scanned codes. */
export interface CodeTaker {
  /** Gets also those that are scanned while another page lies over it. */
  take(code: string): void
  /** Gives the focus to where codes are typed while the page is seen. */
  focus?(): void
}

/** What came key by key, since when, and what stood before wherever it went: a tap may come within a code. */
interface Typed {
  text: string
  since: number
  before: Map<HTMLInputElement, string>
}

/** Some scanners wait within a code, but never for so many milliseconds. */
export const PAUSE = 300
/** An amount is shorter than a code, or takes people longer for each key. */
const SHORTEST = 6
const PACE = 50
/** Some scanners press Enter twice, sooner than people do. */
const TWICE = 100

let typed: Typed | undefined
let last = 0
/** When Enter has ended something typed. */
let ended = -TWICE

const isField = (place: Element) =>
  place.matches('input:not([type=checkbox]):not([type=radio]), textarea')
/** A field that is marked so keeps no code. */
const isCodeFree = (place: HTMLElement) => 'codefree' in place.dataset

function type(event: KeyboardEvent, place: HTMLInputElement) {
  if (!isField(place)) {
    if (typed) event.preventDefault()
    else openPages.at(-1)?.codes?.focus?.()
  }
  typed ??= { text: '', since: event.timeStamp, before: new Map() }
  typed.text += event.key
  if (!typed.before.has(place)) typed.before.set(place, place.value)
}

/** Puts back what stood in the fields before a code; the next key takes its place. */
function putBack({ before }: Typed) {
  for (const [place, text] of before) {
    if (!isField(place)) continue
    place.value = text
    place.dispatchEvent(new Event('input'))
    // In others this would take the focus.
    if (place === document.activeElement) place.select()
  }
}

/** Answers whether an Enter was a scanner's and does nothing more. */
function end(now: number, place: HTMLInputElement) {
  if (!typed) return now - ended < TWICE
  const { text, since } = typed
  const isScanned = text.length >= SHORTEST && now - since < text.length * PACE
  ended = now
  const isText = typed.before.size === 1 && !isCodeFree(place)
  if (isField(place) && (isText || !isScanned)) return false
  if (isScanned) putBack(typed)
  const pages = [...openPages].reverse()
  pages.find(({ codes }) => codes)?.codes?.take(text)
  return true
}

function hear(event: KeyboardEvent) {
  const { key = '', timeStamp } = event
  const place = event.target as HTMLInputElement
  // A shortcut is the browser's.
  const isTyped = key.length === 1 && !event.ctrlKey && !event.metaKey
  // The Shift of a capital letter ends no code.
  if (!isTyped && key !== 'Enter' && key !== 'Tab') return
  if (timeStamp - last > PAUSE) typed = undefined
  // The space bar presses a button; no code begins with it.
  if (!typed && key === ' ') return
  last = timeStamp
  if (isTyped) return type(event, place)
  if (key === 'Enter' && end(timeStamp, place)) {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  typed = undefined
}

/** A code that is scanned into a search takes the place of the last one. */
function searchAnew({ target }: Event) {
  const { type, value } = target as HTMLInputElement
  if (type === 'search' && /^\d+$/.test(value)) (target as HTMLInputElement).select()
}

/** Listens from now on. */
export function readScanner() {
  document.addEventListener('keydown', hear, true)
  document.addEventListener('focusin', searchAnew)
}
