import { NEVER, forgetTypedKeys, isTextField, stopEvent } from './scanner'
import {
  MAX_SLOW_SCANNER_GAP,
  NEXT_KEY_TIMEOUT,
  isAmountKey,
  isTypedAmount,
  normalizedKey,
  type KeyPress,
} from './typedCode'

/*
 * On a computer, people type amounts on the keyboard while a keypad is open and no text field has the focus. But barcode
 * scanners type, too. So the typed characters are collected until the user pauses, presses Enter or Tab, or clicks.
 * If they are an amount, the keypad gets them. Everything else is left to `scanner.ts`.
 *
 * Nothing of this applies to phones and handhelds, which have no mouse.
 */

/** The characters typed since the last pause, Enter, Tab or click. */
let typedKeys: KeyPress[] = []
/** The keypad that was open at the first of these characters. */
let keypad: Element | undefined
let pauseTimer = 0
/** When a key was last pressed that may come from a scanner. */
let lastKeyTime = NEVER

/** Whether no dialog or other sheet covers the element. Closed sheets stay in the document, but are not visible. */
function isOnTop(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect()
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

/** The open keypad. Undefined on phones, and while a text field has the focus. */
function findKeypad() {
  const hasMouse = matchMedia('(pointer: fine)').matches
  if (!hasMouse || isTextField(document.activeElement!)) return undefined
  return [...document.querySelectorAll('.lx-number-keyboard')].find(isOnTop)
}

/** Whether a keypad receives what is typed on the keyboard. */
export const isTypingIntoKeypad = () => !!findKeypad()

/** Presses a key of the keypad, e.g. "5", "delete" or "ok". */
const press = (key: string) =>
  findKeypad()?.dispatchEvent(new CustomEvent('typed', { detail: key }))

/** If the collected characters are an amount, types them into the keypad and returns true. */
function typeAmount() {
  clearTimeout(pauseTimer)
  const keys = typedKeys
  typedKeys = []
  const isKeypadOpen = keypad && keypad === findKeypad()
  if (!isKeypadOpen || !isTypedAmount(keys)) return false
  for (const { key } of keys.filter(isAmountKey)) press(key)
  lastKeyTime = NEVER
  forgetTypedKeys()
  return true
}

function collectKey({ timeStamp, repeat }: KeyboardEvent, key: string) {
  const gap = timeStamp - lastKeyTime
  // On a busy computer, the timer can be late.
  if (gap > NEXT_KEY_TIMEOUT) typeAmount()
  if (!typedKeys.length) keypad = findKeypad()
  typedKeys.push({ key, gap, isHeld: repeat })
  lastKeyTime = timeStamp
  clearTimeout(pauseTimer)
  pauseTimer = window.setTimeout(typeAmount, NEXT_KEY_TIMEOUT)
}

/** Whether Enter presses the focused button. Amounts, digits and buttons behind a sheet do not count. */
function pressesButton({ key }: KeyboardEvent) {
  const focused = document.activeElement!
  const isButton = focused.matches('button:not(.figure-box):not([data-key])')
  return key === 'Enter' && isButton && isOnTop(focused)
}

/** Whether Enter or Tab was pressed for the keypad, although no characters are waiting. */
function isForKeypad(event: KeyboardEvent) {
  const mayComeFromScanner = event.timeStamp - lastKeyTime < NEXT_KEY_TIMEOUT
  return isTypingIntoKeypad() && !mayComeFromScanner && !pressesButton(event)
}

function onEnterOrTab(event: KeyboardEvent) {
  const endsAmount = typedKeys.length ? typeAmount() : isForKeypad(event)
  if (!endsAmount) {
    // Some scanners press Enter twice.
    lastKeyTime = event.timeStamp
    return
  }
  stopEvent(event)
  if (event.key === 'Enter') press('ok')
  else goToNextAmount(event)
}

/**
 * Tab opens the next amount of the row or sheet, and Shift with Tab the previous one, as in a table. After the last
 * amount, the keypad closes.
 */
function goToNextAmount({ shiftKey }: KeyboardEvent) {
  const openFields = document.querySelectorAll('.figure-box[aria-pressed=true]')
  const openField = [...openFields].find((field) => field.getClientRects().length)
  const rowOrSheet = openField?.closest('.van-popup') ?? openField?.parentElement
  const fields = [...(rowOrSheet?.querySelectorAll<HTMLElement>('.figure-box') ?? [])]
  const openIndex = fields.findIndex((field) => field === openField)
  const nextField = fields[openIndex + (shiftKey ? -1 : 1)]
  if (!nextField) return press('ok')
  nextField.click()
  nextField.scrollIntoView({ block: 'nearest' })
}

function onBackspace(event: KeyboardEvent) {
  if (!isTypingIntoKeypad()) return
  stopEvent(event)
  const lastKey = typedKeys.at(-1)
  const isWrongKey = lastKey && !isAmountKey(lastKey)
  if (isWrongKey) {
    typedKeys.pop()
  } else {
    typeAmount()
    press('delete')
  }
  lastKeyTime = NEVER
}

function onKeydown(event: KeyboardEvent) {
  const key = normalizedKey(event)
  if (key === 'Enter') onEnterOrTab(event)
  else if (key === 'Backspace') onBackspace(event)
  else if (key.length === 1) collectKey(event, key)
}

/** Characters typed right before a click belong to the cell that is open now, not to the clicked one. */
function onPointerDown(event: PointerEvent) {
  if (!typedKeys.length) return
  const gaps = [...typedKeys.slice(1).map(({ gap }) => gap), event.timeStamp - lastKeyTime]
  const mayBeScanning = gaps.every((gap) => gap <= MAX_SLOW_SCANNER_GAP)
  // The first characters of a barcode can look like an amount.
  if (mayBeScanning) keypad = undefined
  else typeAmount()
}

/** Must be called before other code listens to keys on `window`. */
export function listenForAmounts() {
  window.addEventListener('keydown', onKeydown, true)
  window.addEventListener('pointerdown', onPointerDown, true)
}
