import { sleep } from '@/core/comDriver'
import { selectAll, reselectAfterClick } from '@/core/typing'
import { openPages } from './pageStack'
import {
  NEXT_KEY_TIMEOUT,
  normalizedKey,
  findTypedCode,
  type TypedCode,
  type TypedKey,
} from './typedCode'

/*
 * A barcode scanner acts like a keyboard: it types the code into the focused element and then presses Enter. Scans are
 * recognised by their speed. A code that was scanned into a text field usually stays there. Anywhere else, the keys
 * must not press a button or change an amount. The code then goes to the search field in use, or to the topmost page
 * that receives scans.
 */

export interface ScanReceiver {
  /**
   * Receives scanned codes, even while another page covers this one. Also receives text that is typed by hand outside
   * all fields; `isScanned` is false then.
   */
  receive(code: string, isScanned: boolean): void
  /** Focuses the field for barcodes. Called when typing begins outside all fields. */
  focus?(): void
}

/** Some scanners press Enter twice. A second Enter within this time (ms) is ignored. */
const REPEATED_ENTER_TIMEOUT = 100
/** How long `waitUntilTypingEnds` waits for the next digit of an amount (ms). */
const NEXT_DIGIT_TIMEOUT = 1000
/** A time for events that have not happened yet. */
const NEVER = -Infinity

/** The keys that were typed since the last Enter or pause. */
let typedKeys: TypedKey[] = []
let lastKeyTime = 0
/** When Enter last ended a scanned or typed text. Another Enter right after it is ignored. */
let lastCodeTime = NEVER
/** When a digit was last typed into an amount, e.g. a quantity. `NEVER` after Enter, which ends the amount. */
let lastDigitTime = NEVER
/** The last code that was scanned into a text field and stayed there. */
let lastKeptCode = ''
/** The search field that was used last. Scanned codes go there while it is visible. */
let lastSearchField: HTMLInputElement | undefined

const isTextField = (field: Element) =>
  field.matches('input:not([type=checkbox]):not([type=radio]), textarea')
/** Fields that must not contain scanned codes, e.g. amounts, are marked with `data-codefree`. */
const rejectsScans = (field: HTMLElement) => 'codefree' in field.dataset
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
 * Removes a scanned code from the fields into which the scanner typed it. If the active field contains an amount,
 * selects the amount, so that the next key replaces it.
 */
function restoreTexts({ textsBefore }: TypedCode) {
  for (const [field, textBefore] of textsBefore) {
    if (!isTextField(field)) continue
    setFieldText(field, textBefore)
    // Selecting the text of an inactive field would move the focus there.
    const isActiveAmount = field === document.activeElement && rejectsScans(field)
    if (isActiveAmount) selectText(field)
  }
}

function selectText(field: HTMLInputElement) {
  field.select()
  reselectAfterClick(field)
}

const CHINESE_TEXT = /\p{Script=Han}/u
/** Matches a text that ends with a colon, "号" or "码", e.g. "电话：". The user wants to enter a number behind it. */
const NUMBER_LABEL = /[号码:：]\s*$/

/** Whether a text is a remark, e.g. "请下午送到", and not the label of a number, e.g. "电话：". */
const isRemark = (text: string) => CHINESE_TEXT.test(text) && !NUMBER_LABEL.test(text)

/**
 * Whether the user is scanning a list into a field, e.g. of serial numbers. Then the text in the field ends with the
 * previous code, and the new code has the same length.
 */
function followsSimilarCode(code: string, textBefore: string) {
  const hasSameLength = code.length === lastKeptCode.length
  return hasSameLength && textBefore.trimEnd().endsWith(lastKeptCode)
}

/** Whether a barcode that was scanned into a remark was meant to add goods to the bill. */
function isForBill(code: string, textBefore: string) {
  const isBarcode = /^\d{8,14}$/.test(code)
  const pageReceivesScans = !!openPages.at(-1)?.scanReceiver
  if (!isBarcode || !pageReceivesScans) return false
  return isRemark(textBefore) && !followsSimilarCode(code, textBefore)
}

/** Whether a scanned code stays in the field into which it was typed. */
function staysInField({ text, textsBefore }: TypedCode, field: HTMLInputElement) {
  if (!isTextField(field) || rejectsScans(field) || isSearchField(field)) return false
  const wentToSeveralFields = textsBefore.size > 1
  if (wentToSeveralFields) return false
  const textBefore = textsBefore.get(field)!
  return !isForBill(text, textBefore)
}

const findScanReceiver = () =>
  [...openPages].reverse().find(({ scanReceiver }) => scanReceiver)?.scanReceiver

/**
 * Finds the search field for a scanned code: the search field that was used last, if it is visible. Otherwise, a page
 * that receives scans takes precedence over the other search fields.
 */
function findSearchField() {
  if (isVisible(lastSearchField)) return lastSearchField
  const pageReceivesScans = !!findScanReceiver()
  if (pageReceivesScans) return undefined
  const searchFields = document.querySelectorAll<HTMLInputElement>('input[type=search]')
  return [...searchFields].find(isVisible)
}

/**
 * Enters a scanned code into a search field and starts the search. If there is no search field, passes the code to the
 * page that receives scans.
 */
function searchOrPassToPage(code: string) {
  const searchField = findSearchField()
  if (!searchField) {
    const isScanned = true
    findScanReceiver()?.receive(code, isScanned)
    return
  }
  setFieldText(searchField, code)
  searchField.form?.dispatchEvent(new Event('submit', { cancelable: true }))
}

/** Does what Enter would do in a field, for scanners that press Tab instead. */
function pressEnter(field: HTMLInputElement) {
  // Without this, `onEnter` would ignore the following Enter as a repetition.
  lastCodeTime = NEVER
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  field.dispatchEvent(enter)
  const beginsNewLine = field.matches('textarea') && !enter.defaultPrevented
  if (beginsNewLine) setFieldText(field, `${field.value}\n`)
}

function stopEvent(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Passes text that was typed by hand outside all text fields to the page that receives scans. */
function deliverTypedText(text: string, endKey: KeyboardEvent) {
  if (isTextField(endKey.target as HTMLElement)) return
  const isScanned = false
  findScanReceiver()?.receive(text, isScanned)
  stopEvent(endKey)
}

/** Leaves a scanned code in its text field, or passes it to a search field or a page. */
function deliverScannedCode(code: TypedCode, endKey: KeyboardEvent) {
  const field = endKey.target as HTMLInputElement
  if (!staysInField(code, field)) {
    restoreTexts(code)
    searchOrPassToPage(code.text)
    stopEvent(endKey)
    return
  }
  lastKeptCode = code.text
  // Some scanners press Tab instead of Enter. In a `<form>`, Tab may come from a user who wants the next field.
  const replacesEnter = endKey.key === 'Tab' && !field.form
  if (!replacesEnter) return
  pressEnter(field)
  stopEvent(endKey)
}

/** Called for Enter and Tab: passes on the scanned or typed code that has just ended. */
function onEnter(event: KeyboardEvent) {
  const keys = typedKeys
  typedKeys = []
  lastDigitTime = NEVER
  if (!keys.length) {
    const isRepeatedEnter = event.timeStamp - lastCodeTime < REPEATED_ENTER_TIMEOUT
    if (isRepeatedEnter) stopEvent(event)
    return
  }
  const code = findTypedCode(keys, event.timeStamp - lastKeyTime)
  if (code.isScanned) deliverScannedCode(code, event)
  else deliverTypedText(code.text, event)
  lastCodeTime = event.timeStamp
}

/**
 * When the first character is typed outside all text fields, focuses the page's field for barcodes. The browser then
 * types the character there.
 */
function typeIntoBarcodeField(event: KeyboardEvent) {
  const isFirstKey = !typedKeys.length
  if (isFirstKey) {
    openPages.at(-1)?.scanReceiver?.focus?.()
    return
  }
  // The page has no field for barcodes, so a button may have the focus. A space must not press the button.
  event.preventDefault()
}

/** Remembers a typed character, because it may be part of a scanned code. */
function collectKey(event: KeyboardEvent) {
  const { key, timeStamp, repeat } = event
  const field = event.target as HTMLInputElement
  if (!isTextField(field)) typeIntoBarcodeField(event)
  const gap = timeStamp - lastKeyTime
  typedKeys.push({ key, gap, field, textBefore: field.value, isHeld: repeat })
}

function onKeydown(event: KeyboardEvent) {
  const key = normalizedKey(event)
  const isCharacter = key.length === 1
  // Ignores other keys, e.g. Shift before a capital letter.
  if (!isCharacter && key !== 'Enter') return
  if (event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT) typedKeys = []
  // Codes never begin with a space. Here, the user presses the focused button with the space key.
  const isLeadingSpace = key === ' ' && !typedKeys.length
  if (isLeadingSpace) return
  if (isCharacter) collectKey(event)
  else onEnter(event)
  lastKeyTime = event.timeStamp
}

/** Remembers the search field in use. Selects a code in the field, so that the next scan replaces the code. */
function rememberSearchField(event: Event) {
  const field = event.target as HTMLInputElement
  if (!isSearchField(field)) return
  lastSearchField = field
  const containsCode = /^\d+$/.test(field.value)
  if (containsCode) selectAll(event)
}

/**
 * Remembers when the user last typed a digit of an amount. Listens to `input` events, because phone keyboards report
 * the changed text, but not the pressed key.
 */
function rememberDigitTime({ target, isTrusted: isTypedByUser }: Event) {
  const isAmountField = rejectsScans(target as HTMLElement)
  if (isAmountField && isTypedByUser) lastDigitTime = performance.now()
}

export function listenForScanner() {
  document.addEventListener('keydown', onKeydown, true)
  document.addEventListener('input', rememberDigitTime)
  document.addEventListener('focusin', rememberSearchField)
}
