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
   * Receives a scanned code, even while another page covers this page. If `isScanned` is false, `code` is a text that
   * was typed by hand outside all fields.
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
export const NEVER = -Infinity

/** The keys that were typed since the last Enter or pause. */
let typedKeys: TypedKey[] = []
let lastKeyTime = 0
/** Until this time, a repeated Enter is ignored. */
let ignoreEnterUntil = 0
/** When a digit was last typed into an amount, e.g. a quantity. `NEVER` after Enter, which ends the amount. */
let lastDigitTime = NEVER
/** The last code that was scanned into a text field and stayed there. */
let lastKeptCode = ''
/** The search field that was used last. Scanned codes go there while it is visible. */
let lastSearchField: HTMLInputElement | undefined

export const isTextField = (field: Element) =>
  field.matches('input:not([type=checkbox]):not([type=radio]), textarea')
/** `data-codefree` marks fields in which no scanned code may stay: amounts, and a bill's invisible barcode field. */
const isAmountField = (field: HTMLElement) => 'codefree' in field.dataset
const isSearchField = (field: HTMLInputElement) => field.type === 'search'
const isVisible = (field?: HTMLInputElement): field is HTMLInputElement =>
  !!field?.getClientRects().length

/** Must be called if the typed keys were used elsewhere. Otherwise, the next code would begin with them. */
export function forgetTypedKeys() {
  typedKeys = []
}

function isTyping() {
  const now = performance.now()
  const isTypingCode = typedKeys.length > 0 && now - lastKeyTime < NEXT_KEY_TIMEOUT
  const isInAmountField = document.activeElement?.matches('[data-codefree]')
  const isTypingAmount = isInAmountField && now - lastDigitTime < NEXT_DIGIT_TIMEOUT
  return isTypingCode || isTypingAmount
}

/** Waits until the user or the scanner has finished typing. Before that, an amount can be incomplete. */
export async function waitUntilTypingEnds() {
  while (isTyping()) await sleep(20)
}

function setFieldText(field: HTMLInputElement, text: string) {
  field.value = text
  field.dispatchEvent(new Event('input'))
}

/** Removes a scanned code from the fields into which the scanner typed it. */
function restoreTexts({ textsBefore }: TypedCode) {
  for (const [field, textBefore] of textsBefore) {
    if (!isTextField(field)) continue
    setFieldText(field, textBefore)
    reselectActiveAmount(field)
  }
}

/** If the active field contains an amount, selects the amount, so that the next key replaces it. */
function reselectActiveAmount(field: HTMLInputElement) {
  // Selecting the text of an inactive field would move the focus there.
  const isActiveAmount = field === document.activeElement && isAmountField(field)
  if (!isActiveAmount) return
  field.select()
  reselectAfterClick(field)
}

const CHINESE_TEXT = /\p{Script=Han}/u
/** Matches a text that asks for a number, e.g. "电话：". Such a text ends with a colon, "号" or "码". */
const NUMBER_LABEL = /[号码:：]\s*$/

/** Whether a text is a remark, e.g. "请下午送到", and not the label of a number, e.g. "电话：". */
const isRemark = (text: string) => CHINESE_TEXT.test(text) && !NUMBER_LABEL.test(text)

/**
 * Whether the user is scanning a list into a field, e.g. of serial numbers. Then the text in the field ends with the
 * previous code, and the new code has the same length.
 */
function continuesCodeList(code: string, textBefore: string) {
  const followsLastCode = textBefore.trimEnd().endsWith(lastKeptCode)
  const hasSameLength = code.length === lastKeptCode.length
  return followsLastCode && hasSameLength
}

/** Whether a barcode scanned into a remark was meant for the page, e.g. to add goods to a bill. */
function isScanMeantForPage(code: string, textBefore: string) {
  const isBarcode = /^\d{8,14}$/.test(code)
  const pageReceivesScans = !!openPages.at(-1)?.scanReceiver
  const isInRemark = isRemark(textBefore)
  return isBarcode && pageReceivesScans && isInRemark && !continuesCodeList(code, textBefore)
}

/** Whether a code stays in the field into which the scanner typed it. */
function staysInField({ text, textsBefore }: TypedCode, field: HTMLInputElement) {
  const mayContainCodes = isTextField(field) && !isAmountField(field) && !isSearchField(field)
  const isInOneField = textsBefore.size === 1
  if (!mayContainCodes || !isInOneField) return false
  return !isScanMeantForPage(text, textsBefore.get(field)!)
}

const findScanReceiver = () =>
  [...openPages].reverse().find(({ scanReceiver }) => scanReceiver)?.scanReceiver

function findSearchField() {
  const searchFields = document.querySelectorAll<HTMLInputElement>('input[type=search]')
  return [...searchFields].find(isVisible)
}

function searchFor(code: string, searchField?: HTMLInputElement) {
  if (!searchField) return
  setFieldText(searchField, code)
  searchField.form?.dispatchEvent(new Event('submit', { cancelable: true }))
}

/**
 * Passes a scanned code to the first of these that is available: the search field that was used last, the topmost page
 * that receives scans, any visible search field.
 */
function searchOrPassToPage(code: string) {
  const scanReceiver = findScanReceiver()
  if (isVisible(lastSearchField)) searchFor(code, lastSearchField)
  else if (scanReceiver) scanReceiver.receive(code, true)
  else searchFor(code, findSearchField())
}

/** Does what Enter would do in a field, for scanners that press Tab instead. */
function pressEnter(field: HTMLInputElement) {
  ignoreEnterUntil = 0
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  field.dispatchEvent(enter)
  const beginsNewLine = field.matches('textarea') && !enter.defaultPrevented
  if (beginsNewLine) setFieldText(field, `${field.value}\n`)
}

export function stopEvent(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Text typed by hand outside all text fields goes to the page that receives scans. */
function deliverTypedText(text: string, endKey: KeyboardEvent) {
  if (isTextField(endKey.target as HTMLElement)) return
  findScanReceiver()?.receive(text, false)
  stopEvent(endKey)
}

/** Leaves a scanned code in its field. If the scanner ends the code with Tab, presses Enter instead. */
function keepInField(code: string, field: HTMLInputElement, endKey: KeyboardEvent) {
  lastKeptCode = code
  // In a `<form>`, Tab may come from a user who wants to go to the next field.
  const isTabOfScanner = endKey.key === 'Tab' && !field.form
  if (!isTabOfScanner) return
  pressEnter(field)
  stopEvent(endKey)
}

function deliverScannedCode(code: TypedCode, endKey: KeyboardEvent) {
  const field = endKey.target as HTMLInputElement
  if (staysInField(code, field)) {
    keepInField(code.text, field, endKey)
    return
  }
  restoreTexts(code)
  searchOrPassToPage(code.text)
  stopEvent(endKey)
}

/**
 * Passes on a code that a handheld has tried to insert into an amount as a whole. The caller must have cancelled the
 * insertion. As after any scan, the next key replaces the amount.
 */
export function deliverInsertedCode(code: string, amountField: HTMLInputElement) {
  typedKeys = []
  // The Enter that ends the code must not close the field or confirm its sheet.
  ignoreEnterUntil = performance.now() + NEXT_KEY_TIMEOUT
  reselectActiveAmount(amountField)
  searchOrPassToPage(code)
}

/** Passes on the scanned or typed code that has ended with this key. */
function deliverTypedKeys(endKey: KeyboardEvent) {
  const enterGap = endKey.timeStamp - lastKeyTime
  const typed = findTypedCode(typedKeys, enterGap)
  typedKeys = []
  if (typed.isScanned) deliverScannedCode(typed, endKey)
  else deliverTypedText(typed.text, endKey)
  ignoreEnterUntil = endKey.timeStamp + REPEATED_ENTER_TIMEOUT
}

/** Called for Enter and Tab. */
function onEnter(event: KeyboardEvent) {
  lastDigitTime = NEVER
  const isRepeatedEnter = event.timeStamp < ignoreEnterUntil
  if (typedKeys.length) deliverTypedKeys(event)
  else if (isRepeatedEnter) stopEvent(event)
}

/**
 * Called for each character that is typed outside all text fields. At the first character, the page can focus its field
 * for barcodes, so that the browser types all characters there.
 */
function onKeyOutsideFields(event: KeyboardEvent) {
  const isFirstKey = !typedKeys.length
  if (isFirstKey) openPages.at(-1)?.scanReceiver?.focus?.()
  // Still outside all fields: a button may have the focus, and a space in the code must not press the button.
  else event.preventDefault()
}

/** Remembers a typed character, because it may be part of a scanned code. */
function collectKey(event: KeyboardEvent) {
  const { key, timeStamp, repeat } = event
  const field = event.target as HTMLInputElement
  if (!isTextField(field)) onKeyOutsideFields(event)
  const gap = timeStamp - lastKeyTime
  typedKeys.push({ key, gap, field, textBefore: field.value, isHeld: repeat })
}

function onKeydown(event: KeyboardEvent) {
  const key = normalizedKey(event)
  const isCharacter = key.length === 1
  const isEnter = key === 'Enter'
  // Ignores keys that type no character, e.g. Shift.
  if (!isCharacter && !isEnter) return
  if (event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT) typedKeys = []
  // Codes never begin with a space, so this is the user, e.g. pressing the focused button.
  const isLeadingSpace = key === ' ' && !typedKeys.length
  if (isLeadingSpace) return
  if (isEnter) onEnter(event)
  else collectKey(event)
  lastKeyTime = event.timeStamp
}

/** Makes the next scan go to a focused search field. Selects a code in the field, so that the next code replaces it. */
function prepareSearchFieldForScan(event: Event) {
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
  const isAmount = isAmountField(target as HTMLElement)
  if (isAmount && isTypedByUser) lastDigitTime = performance.now()
}

export function listenForScanner() {
  document.addEventListener('keydown', onKeydown, true)
  document.addEventListener('input', rememberDigitTime)
  document.addEventListener('focusin', prepareSearchFieldForScan)
}
