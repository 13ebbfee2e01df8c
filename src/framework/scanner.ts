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
 * recognised by their speed. A code that was scanned into a text field usually stays there. Anywhere else, the keys
 * must not press a button or change an amount. The code then goes to the search field in use, or to the topmost page
 * that receives scans.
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

/** Some scanners press Enter twice. A second Enter within this time (ms) is ignored. */
const REPEATED_ENTER_TIMEOUT = 100
/** If the user types no further digit of an amount within this time (ms), the amount counts as complete. */
const NEXT_DIGIT_TIMEOUT = 1000
/** A time for events that have not happened yet. */
const NEVER = -Infinity

/** The keys that were typed since the last Enter or pause. */
let typedKeys: TypedKey[] = []
let lastKeyTime = 0
/** When Enter was last pressed after a scanned or typed text. */
let lastCodeTime = NEVER
/** When the user last typed a digit of an amount, e.g. a quantity. Reset when Enter ends the amount. */
let lastDigitTime = NEVER
/** The last scanned code that was left in a text field. Tells whether the user scans a list of codes into the field. */
let lastKeptCode = ''
/** Scanned codes go to the search field that was used last. */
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
 * Removes a scanned code from the fields into which it was typed. If the active field contains an amount, selects the
 * amount, so that the next key replaces it.
 */
function restoreFields({ textsBefore }: TypedCode) {
  for (const [field, textBefore] of textsBefore) {
    if (!isTextField(field)) continue
    setFieldText(field, textBefore)
    // Selecting the text of an inactive field would move the focus there.
    const isActive = field === document.activeElement
    if (isActive && rejectsScans(field)) selectText(field)
  }
}

function selectText(field: HTMLInputElement) {
  field.select()
  reselectAfterClick(field)
}

const CHINESE_TEXT = /\p{Script=Han}/u
/** Matches a text that ends with a colon, "号" or "码", e.g. "电话：". The user wants to enter a number behind it. */
const NUMBER_LABEL = /[号码:：]\s*$/

/** Whether a text is a remark for people to read, e.g. "请下午送到". Remarks contain Chinese characters. */
const isRemark = (text: string) => CHINESE_TEXT.test(text) && !NUMBER_LABEL.test(text)

/**
 * Whether the user scans several codes into one field, e.g. serial numbers. Then the text in the field ends with the
 * previous code, and the new code has the same length.
 */
const continuesList = (code: string, textBefore: string) =>
  code.length === lastKeptCode.length && textBefore.trimEnd().endsWith(lastKeptCode)

/**
 * Whether a scanned code stays in the field into which it was typed. If the field contains a remark on a bill, a
 * barcode does not belong there: the user wants to add goods to the bill.
 */
function staysInField({ text, textsBefore }: TypedCode, field: HTMLInputElement) {
  if (!isTextField(field) || rejectsScans(field) || isSearchField(field)) return false
  const wentToSeveralFields = textsBefore.size > 1
  if (wentToSeveralFields) return false

  const textBefore = textsBefore.get(field)!
  const followsRemark = isRemark(textBefore) && !continuesList(text, textBefore)
  const isBarcode = /^\d{8,14}$/.test(text)
  const pageReceivesScans = !!openPages.at(-1)?.scanReceiver
  const isForBill = followsRemark && isBarcode && pageReceivesScans
  return !isForBill
}

/** Finds the topmost page that receives scanned codes, and returns its `scanReceiver`. */
const findScanReceiver = () =>
  [...openPages].reverse().find(({ scanReceiver }) => scanReceiver)?.scanReceiver

/**
 * Finds the search field for a scanned code: the one that was used last. If that is not visible, a page that receives
 * scans comes first, and then any other visible search field.
 */
function findSearchField() {
  if (isVisible(lastSearchField)) return lastSearchField
  const isPageWaitingForScans = !!findScanReceiver()
  if (isPageWaitingForScans) return undefined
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
    findScanReceiver()?.receive(code, true)
    return
  }
  setFieldText(searchField, code)
  searchField.form?.dispatchEvent(new Event('submit', { cancelable: true }))
}

/** Does what Enter would do in a field, for scanners that press Tab instead. */
function pressEnter(field: HTMLInputElement) {
  // `passCodeOnEnter` ignores an Enter that follows quickly on another one. It must not ignore this Enter.
  lastCodeTime = NEVER
  const enter = { key: 'Enter', bubbles: true, cancelable: true }
  const isUnhandled = field.dispatchEvent(new KeyboardEvent('keydown', enter))
  if (isUnhandled && field.matches('textarea')) setFieldText(field, `${field.value}\n`)
}

/**
 * Passes a text that was typed by hand to the page that receives scans, unless it was typed into a text field. Returns
 * whether the text was passed to the page.
 */
function passTypedTextToPage(text: string, field: HTMLInputElement) {
  if (isTextField(field)) return false
  findScanReceiver()?.receive(text, false)
  return true
}

/**
 * Leaves a scanned code in its text field, or passes it to a search field or a page. Returns true if the Enter or Tab
 * that has ended the code must have no further effect.
 */
function passScannedCode(code: TypedCode, field: HTMLInputElement, endKey: string) {
  if (!staysInField(code, field)) {
    restoreFields(code)
    searchOrPassToPage(code.text)
    return true
  }
  lastKeptCode = code.text
  // Some scanners end a code with Tab, which then counts as Enter. But in a `<form>`, e.g. on the sign-in page, Tab
  // moves to the next field: a user who types as fast as a scanner may have pressed it.
  const replacesEnter = endKey === 'Tab' && !field.form
  if (replacesEnter) pressEnter(field)
  return replacesEnter
}

function stopEvent(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Passes on the code that was scanned or typed before this Enter or Tab. */
function passCodeOnEnter(event: KeyboardEvent) {
  const { key, timeStamp } = event
  const field = event.target as HTMLInputElement
  const keys = typedKeys
  typedKeys = []
  lastDigitTime = NEVER
  if (!keys.length) {
    const isRepeatedEnter = timeStamp - lastCodeTime < REPEATED_ENTER_TIMEOUT
    if (isRepeatedEnter) stopEvent(event)
    return
  }
  const code = findTypedCode(keys, timeStamp - lastKeyTime)
  const isKeyHandled = code.isScanned
    ? passScannedCode(code, field, key)
    : passTypedTextToPage(code.text, field)
  if (isKeyHandled) stopEvent(event)
  lastCodeTime = timeStamp
}

/**
 * Called when a character is typed outside of all text fields. The first character moves the focus to the page's field
 * for barcodes. If the page has no such field, the next characters arrive here too, and must not press a button.
 */
function focusBarcodeField(event: KeyboardEvent) {
  const isFirstKey = !typedKeys.length
  if (isFirstKey) openPages.at(-1)?.scanReceiver?.focus?.()
  else event.preventDefault()
}

/** Adds a typed character to the keys that may become a scanned code. */
function collectKey(event: KeyboardEvent) {
  const { key, timeStamp, repeat } = event
  const field = event.target as HTMLInputElement
  if (!isTextField(field)) focusBarcodeField(event)
  const gap = timeStamp - lastKeyTime
  typedKeys.push({ key, gap, field, textBefore: field.value, isHeld: repeat })
}

function onKeydown(event: KeyboardEvent) {
  const key = typedKey(event)
  const isCharacter = key.length === 1
  // Other keys, e.g. Shift before a capital letter, neither belong to a scanned code nor end it.
  if (!isCharacter && key !== 'Enter') return
  if (event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT) typedKeys = []
  // No code begins with a space. The user presses a button with it.
  if (!typedKeys.length && key === ' ') return
  if (isCharacter) collectKey(event)
  else passCodeOnEnter(event)
  lastKeyTime = event.timeStamp
}

/** Remembers the search field in use. A code in it is selected, so that the next scan replaces it. */
function rememberSearchField(event: Event) {
  const field = event.target as HTMLInputElement
  if (!isSearchField(field)) return
  lastSearchField = field
  const containsCode = /^\d+$/.test(field.value)
  if (containsCode) selectAll(event)
}

/**
 * Remembers when the user last typed a digit of an amount. This uses the `input` event, because phone keyboards report
 * the changed text, but not the pressed key.
 */
function rememberDigitTime({ target, isTrusted }: Event) {
  const isTypedAmount = isTrusted && rejectsScans(target as HTMLElement)
  if (isTypedAmount) lastDigitTime = performance.now()
}

export function listenForScanner() {
  document.addEventListener('keydown', onKeydown, true)
  document.addEventListener('input', rememberDigitTime)
  document.addEventListener('focusin', rememberSearchField)
}
