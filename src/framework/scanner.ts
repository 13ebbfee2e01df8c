import { selectAll, reselectAfterClick } from '@/core/typing'
import { openPages } from './pageStack'
import {
  NEXT_KEY_TIMEOUT,
  typedKey,
  findTypedCode,
  type TypedCode,
  type TypedKey,
} from './typedCode'

/*
 * A scanner types like a keyboard: its code goes to whatever has the focus, and the Enter at its end presses that.
 * Here a code stays in a field for a text. Any other presses nothing, changes no amount, and goes to the search that
 * is in use, or to the topmost page that takes codes.
 */

/** What a page does with scanned codes. */
export interface ScanReceiver {
  /**
   * Gets also those that are scanned while another page lies over it, and what a hand has typed outside of all
   * fields.
   */
  receive(code: string, isScanned: boolean): void
  /** Gives the focus to where codes are typed while the page is seen. */
  focus?(): void
}

/** Some scanners end a code twice, sooner than people do. */
const REPEATED_ENTER_TIMEOUT = 100
/** So long a hand may take for the next digit of an amount. */
const NEXT_DIGIT_TIMEOUT = 1000

/** What is being typed. */
let typedKeys: TypedKey[] = []
let lastKeyTime = 0
/** When something typed has ended. */
let lastCodeTime = -REPEATED_ENTER_TIMEOUT
/** When an amount has got its last digit, and is not done yet. */
let lastDigitTime = -NEXT_DIGIT_TIMEOUT
/** The last code that has stayed in a field. The next of its kind may be put under it. */
let lastKeptCode = ''
/** The search that was used last. */
let lastSearchField: HTMLInputElement | undefined

const isTextField = (field: Element) =>
  field.matches('input:not([type=checkbox]):not([type=radio]), textarea')
/** A field that is marked so keeps no code. */
const rejectsCodes = (field: HTMLElement) => 'codefree' in field.dataset
const isSearchField = (field: HTMLInputElement) => field.type === 'search'
const isVisible = (element?: HTMLElement) => !!element?.getClientRects().length

const isTyping = (now = performance.now()) =>
  (typedKeys.length && now - lastKeyTime < NEXT_KEY_TIMEOUT) ||
  (now - lastDigitTime < NEXT_DIGIT_TIMEOUT && document.activeElement?.matches('[data-codefree]'))

/** Until no code is under way, and nobody types an amount: half of either may stand there. */
export async function waitUntilTypingEnds() {
  while (isTyping()) await new Promise((go) => setTimeout(go, 20))
}

function setFieldText(field: HTMLInputElement, text: string) {
  field.value = text
  field.dispatchEvent(new Event('input'))
}

/** Puts back what stood in the fields before a code; in an amount the next key takes its place. */
function restoreFields({ textsBefore: before }: TypedCode) {
  for (const [field, text] of before) {
    if (!isTextField(field)) continue
    setFieldText(field, text)
    // In others this would take the focus.
    if (!rejectsCodes(field) || field !== document.activeElement) continue
    field.select()
    reselectAfterClick(field)
  }
}

/** Without words it is a number, or the name of one. */
const CHINESE_TEXT = /\p{Script=Han}/u
/** Words that ask for a number. */
const NUMBER_LABEL = /[号码:：]\s*$/

/** Whether a scanned code stays in the field that it was typed into. Goods behind a remark belong on the bill. */
function staysInField({ text, textsBefore: before }: TypedCode, field: HTMLInputElement) {
  if (before.size > 1 || !isTextField(field) || rejectsCodes(field) || isSearchField(field))
    return false
  const textBefore = before.get(field)!
  const continuesList =
    lastKeptCode.length === text.length && textBefore.trimEnd().endsWith(lastKeptCode)
  const expectsNumber = NUMBER_LABEL.test(textBefore) || continuesList
  const isForBill = /^\d{8,14}$/.test(text) && CHINESE_TEXT.test(textBefore) && !expectsNumber
  return !isForBill || !openPages.at(-1)?.scanReceiver
}

const topReceiver = () =>
  [...openPages].reverse().find(({ scanReceiver: codes }) => codes)?.scanReceiver

/** The search that was used last; where no page takes codes any that is seen will do. */
function findSearchField() {
  if (isVisible(lastSearchField)) return lastSearchField
  const all = document.querySelectorAll<HTMLInputElement>('input[type=search]')
  return topReceiver() ? undefined : [...all].find(isVisible)
}

function deliverCode(code: string) {
  const field = findSearchField()
  if (!field) return topReceiver()?.receive(code, true)
  setFieldText(field, code)
  field.form?.dispatchEvent(new Event('submit', { cancelable: true }))
}

/** Does in a field what Enter does, for a scanner that has pressed Tab. */
function pressEnter(field: HTMLInputElement) {
  // It is not the second one of the code before.
  lastCodeTime = -REPEATED_ENTER_TIMEOUT
  const enter = { key: 'Enter', bubbles: true, cancelable: true }
  const isUnhandled = field.dispatchEvent(new KeyboardEvent('keydown', enter))
  if (isUnhandled && field.matches('textarea')) setFieldText(field, `${field.value}\n`)
}

/** Deals with what was typed. Answers whether the key that ends it does nothing more. */
function processCode(code: TypedCode, { key }: KeyboardEvent, field: HTMLInputElement) {
  if (!code.isScanned) {
    if (isTextField(field)) return false
    topReceiver()?.receive(code.text, false)
  } else if (staysInField(code, field)) {
    lastKeptCode = code.text
    // Who signs in tabs on, however quickly.
    if (key !== 'Tab' || field.form) return false
    pressEnter(field)
  } else {
    restoreFields(code)
    deliverCode(code.text)
  }
  return true
}

function endCode(event: KeyboardEvent, field: HTMLInputElement) {
  const code = typedKeys.length
    ? findTypedCode(typedKeys, event.timeStamp - lastKeyTime)
    : undefined
  typedKeys = []
  lastDigitTime = -NEXT_DIGIT_TIMEOUT
  const isConsumed = code
    ? processCode(code, event, field)
    : event.timeStamp - lastCodeTime < REPEATED_ENTER_TIMEOUT
  if (code) lastCodeTime = event.timeStamp
  if (!isConsumed) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

function onKeydown(event: KeyboardEvent) {
  const key = typedKey(event)
  const isCharacter = key.length === 1
  // The Shift of a capital letter ends no code.
  if (!isCharacter && key !== 'Enter') return
  const { timeStamp, repeat: isHeld } = event
  const field = event.target as HTMLInputElement
  if (timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT) typedKeys = []
  // The space bar presses a button; no code begins with it.
  if (!typedKeys.length && key === ' ') return
  if (!isCharacter) endCode(event, field)
  else {
    if (!isTextField(field)) {
      if (typedKeys.length) event.preventDefault()
      else openPages.at(-1)?.scanReceiver?.focus?.()
    }
    typedKeys.push({
      key,
      gap: timeStamp - lastKeyTime,
      field,
      textBefore: field.value,
      isHeld,
    })
  }
  lastKeyTime = timeStamp
}

/** Remembers a search that is used. A code that is typed into it takes the place of the last one. */
function rememberSearchField(event: Event) {
  const field = event.target as HTMLInputElement
  if (!isSearchField(field)) return
  lastSearchField = field
  if (/^\d+$/.test(field.value)) selectAll(event)
}

/** Phones tell of no key, but of what it has typed. */
function noteAmountInput({ target, isTrusted }: Event) {
  if (isTrusted && rejectsCodes(target as HTMLElement)) lastDigitTime = performance.now()
}

/** Listens from now on. */
export function listenForScanner() {
  document.addEventListener('keydown', onKeydown, true)
  document.addEventListener('input', noteAmountInput)
  document.addEventListener('focusin', rememberSearchField)
}
