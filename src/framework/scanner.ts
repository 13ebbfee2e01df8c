import { sleep } from '@/core/comDriver'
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
 * A barcode scanner acts like a keyboard: it types the code into the focused element and then presses Enter. Scans are
 * recognised by their speed. A code that was scanned into a text field usually stays there. Anywhere else, the keys must
 * not press a button or change an amount. The code then goes to the search field in use, or to the topmost page that
 * receives scans.
 */

/** How a page receives scanned barcodes. */
export interface ScanReceiver {
  /**
   * Called for each scan, also while another page covers this one. Also called for text that is typed by hand outside
   * of all fields; `isScanned` is false then.
   */
  receive(code: string, isScanned: boolean): void
  /** Called when typing begins outside of all fields. Should focus the field for barcodes. */
  focus?(): void
}

/** Some scanners press Enter twice. A second Enter within this time is ignored. */
const REPEATED_ENTER_TIMEOUT = 100
/** If no further digit is typed within this time (ms), an amount counts as complete. */
const NEXT_DIGIT_TIMEOUT = 1000

/** The keys that were typed since the last Enter or pause. */
let typedKeys: TypedKey[] = []
let lastKeyTime = 0
/** When the last input was ended by Enter. */
let lastCodeTime = -REPEATED_ENTER_TIMEOUT
/** When the last digit of an unfinished amount was typed. */
let lastDigitTime = -NEXT_DIGIT_TIMEOUT
/** The last scanned code that has stayed in a text field. The next code of this length may continue a list there. */
let lastKeptCode = ''
/** The search field that was used last. */
let lastSearchField: HTMLInputElement | undefined

const isTextField = (field: Element) =>
  field.matches('input:not([type=checkbox]):not([type=radio]), textarea')
/** Scanned codes do not stay in fields that are marked with `data-codefree`, e.g. amounts. */
const rejectsCodes = (field: HTMLElement) => 'codefree' in field.dataset
const isSearchField = (field: HTMLInputElement) => field.type === 'search'
const isVisible = (element?: HTMLElement) => !!element?.getClientRects().length

function isTyping() {
  const now = performance.now()
  const isTypingCode = typedKeys.length > 0 && now - lastKeyTime < NEXT_KEY_TIMEOUT
  const isInAmountField = document.activeElement?.matches('[data-codefree]')
  const isTypingAmount = isInAmountField && now - lastDigitTime < NEXT_DIGIT_TIMEOUT
  return isTypingCode || isTypingAmount
}

/** Waits until a code or an amount is typed completely, so that the caller does not read half of it from the field. */
export async function waitUntilTypingEnds() {
  while (isTyping()) await sleep(20)
}

function setFieldText(field: HTMLInputElement, text: string) {
  field.value = text
  field.dispatchEvent(new Event('input'))
}

/**
 * Removes a scanned code from the fields into which it was typed. An amount is selected, so that the next key replaces
 * it.
 */
function restoreFields({ textsBefore }: TypedCode) {
  for (const [field, text] of textsBefore) {
    if (!isTextField(field)) continue
    setFieldText(field, text)
    // Selecting the text of an inactive field would move the focus there.
    const isActiveAmount = rejectsCodes(field) && field === document.activeElement
    if (!isActiveAmount) continue
    field.select()
    reselectAfterClick(field)
  }
}

/** Finds Chinese characters. A text with Chinese characters is a remark, unless it ends with a `NUMBER_LABEL`. */
const CHINESE_TEXT = /\p{Script=Han}/u
/** Matches a text that ends with a colon, "号" or "码", e.g. "电话：". The user wants to enter a number behind it. */
const NUMBER_LABEL = /[号码:：]\s*$/

/**
 * Whether a scanned code stays in the field into which it was typed. A barcode that is scanned behind a remark is meant
 * for the bill instead.
 */
function staysInField({ text, textsBefore }: TypedCode, field: HTMLInputElement) {
  if (!isTextField(field) || rejectsCodes(field) || isSearchField(field)) return false
  const wentToSeveralFields = textsBefore.size > 1
  if (wentToSeveralFields) return false

  const textBefore = textsBefore.get(field)!
  // The field ends with the previous code, and the new code is as long: the user scans a list of serial numbers.
  const continuesList =
    lastKeptCode.length === text.length && textBefore.trimEnd().endsWith(lastKeptCode)
  const expectsNumber = NUMBER_LABEL.test(textBefore) || continuesList
  const isRemark = CHINESE_TEXT.test(textBefore) && !expectsNumber
  const isBarcode = /^\d{8,14}$/.test(text)
  const pageReceivesScans = !!openPages.at(-1)?.scanReceiver
  const isForBill = isBarcode && isRemark && pageReceivesScans
  return !isForBill
}

/** The scan receiver of the topmost page that has one. */
const findScanReceiver = () =>
  [...openPages].reverse().find(({ scanReceiver }) => scanReceiver)?.scanReceiver

/**
 * Finds the search field for a scanned code: the one that was used last. If that is not visible, takes any visible search
 * field, but only if no page receives scans.
 */
function findSearchField() {
  if (isVisible(lastSearchField)) return lastSearchField
  if (findScanReceiver()) return undefined
  const searchFields = document.querySelectorAll<HTMLInputElement>('input[type=search]')
  return [...searchFields].find(isVisible)
}

/** Searches for a code in the search field in use. If there is none, passes the code to the page that receives scans. */
function searchOrReceive({ text, isScanned }: TypedCode) {
  const searchField = findSearchField()
  if (!searchField) {
    findScanReceiver()?.receive(text, isScanned)
    return
  }
  setFieldText(searchField, text)
  searchField.form?.dispatchEvent(new Event('submit', { cancelable: true }))
}

/** Does what Enter would do in a field, for scanners that press Tab instead. */
function pressEnter(field: HTMLInputElement) {
  // `endCode` ignores an Enter that follows quickly on another one. It must not ignore this Enter.
  lastCodeTime = -REPEATED_ENTER_TIMEOUT
  const enter = { key: 'Enter', bubbles: true, cancelable: true }
  const isUnhandled = field.dispatchEvent(new KeyboardEvent('keydown', enter))
  if (isUnhandled && field.matches('textarea')) setFieldText(field, `${field.value}\n`)
}

/**
 * Passes a typed or scanned code on to where it belongs. Returns true if the Enter or Tab that has ended the code must
 * have no further effect.
 */
function passOnCode(code: TypedCode, { key, target }: KeyboardEvent) {
  const field = target as HTMLInputElement
  if (!code.isScanned) {
    if (isTextField(field)) return false
    findScanReceiver()?.receive(code.text, code.isScanned)
    return true
  }
  if (!staysInField(code, field)) {
    restoreFields(code)
    searchOrReceive(code)
    return true
  }
  lastKeptCode = code.text
  // In a `<form>`, e.g. on the sign-in page, Tab still moves to the next field: a user who types as fast as a scanner may
  // have pressed it.
  const replacesEnter = key === 'Tab' && !field.form
  if (replacesEnter) pressEnter(field)
  return replacesEnter
}

function stopEvent(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Called for Enter or Tab, which end a code. */
function endCode(event: KeyboardEvent) {
  const { timeStamp } = event
  const keys = typedKeys
  typedKeys = []
  lastDigitTime = -NEXT_DIGIT_TIMEOUT
  if (!keys.length) {
    const isRepeated = timeStamp - lastCodeTime < REPEATED_ENTER_TIMEOUT
    if (isRepeated) stopEvent(event)
    return
  }
  const code = findTypedCode(keys, timeStamp - lastKeyTime)
  if (passOnCode(code, event)) stopEvent(event)
  lastCodeTime = timeStamp
}

/** Called for a key that types a character. */
function addKey(event: KeyboardEvent) {
  const { key, timeStamp, repeat } = event
  const field = event.target as HTMLInputElement
  if (!isTextField(field)) {
    const isFirstKey = !typedKeys.length
    // The first key moves the focus to the page's field for barcodes. If the page has no such field, the next keys arrive
    // here too, and must not press a button.
    if (isFirstKey) openPages.at(-1)?.scanReceiver?.focus?.()
    else event.preventDefault()
  }
  const gap = timeStamp - lastKeyTime
  typedKeys.push({ key, gap, field, textBefore: field.value, isHeld: repeat })
}

function onKeydown(event: KeyboardEvent) {
  const key = typedKey(event)
  const isCharacter = key.length === 1
  // Only characters and Enter count. Other keys, e.g. Shift before a capital letter, neither belong to a code nor end it.
  if (!isCharacter && key !== 'Enter') return
  if (event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT) typedKeys = []
  // No code begins with a space. The user presses a button with it.
  if (!typedKeys.length && key === ' ') return
  if (isCharacter) addKey(event)
  else endCode(event)
  lastKeyTime = event.timeStamp
}

/** Remembers the search field in use. A code in it is selected, so that the next scan replaces it. */
function rememberSearchField(event: Event) {
  const field = event.target as HTMLInputElement
  if (!isSearchField(field)) return
  lastSearchField = field
  if (/^\d+$/.test(field.value)) selectAll(event)
}

/** Notes when an amount is typed. Needed for phone keyboards: they report the changed text, but not the pressed key. */
function noteAmountInput({ target, isTrusted }: Event) {
  if (isTrusted && rejectsCodes(target as HTMLElement)) lastDigitTime = performance.now()
}

export function listenForScanner() {
  document.addEventListener('keydown', onKeydown, true)
  document.addEventListener('input', noteAmountInput)
  document.addEventListener('focusin', rememberSearchField)
}
