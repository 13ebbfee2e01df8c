import { isComposing } from '@/core/typing'

/**
 * If no key follows within this time (ms), the code has ended. Some scanners pause within a code, but never this long.
 */
export const NEXT_KEY_TIMEOUT = 300
/** A text with fewer characters counts as typed by hand. */
const MIN_CODE_LENGTH = 6
/** A scanner types most keys, including Enter, within this time after the previous key (ms). People are slower. */
const MAX_SCANNER_GAP = 45
/** Bluetooth scanners need up to this time for each key (ms). People type amounts that fast, but no long codes. */
export const MAX_SLOW_SCANNER_GAP = 80
/** Only codes with at least this many characters are recognised from a slow scanner or right after a typed amount. */
const BARCODE_LENGTH = 13
/** Scanners pause now and then: one in this many gaps between keys may be longer than usual. */
const GAPS_PER_PAUSE = 6

/**
 * The character that a key types, or the name of a key such as Shift. Tab counts as Enter, because some scanners end a
 * code with Tab. Returns an empty text for shortcuts, and while an input method composes a word.
 */
export function normalizedKey(event: KeyboardEvent) {
  const { key = '', ctrlKey, metaKey } = event
  if (ctrlKey || metaKey || isComposing(event)) return ''
  const endsCode = key === 'Enter' || key === 'Tab'
  return endsCode ? 'Enter' : key
}

export interface KeyPress {
  key: string
  /** The time since the previous key (ms). */
  gap: number
  /** Whether the key was held down. Scanners never hold a key. */
  isHeld: boolean
}

/** A key press in `field`. `textBefore` is the field's earlier text. */
export interface TypedKey extends KeyPress {
  field: HTMLInputElement
  textBefore: string
}

/** Text that was typed key by key, by a scanner or by hand. */
export interface TypedCode {
  text: string
  isScanned: boolean
  /**
   * The fields into which the code was typed, each with its earlier text. There are several fields if the user has
   * tapped another field meanwhile.
   */
  textsBefore: Map<HTMLInputElement, string>
}

/**
 * Whether the keys came as quickly as from a scanner that needs at most `maxGap` for each key. `enterGap` is the time
 * from the last key to Enter (ms).
 */
function isTypedByScanner(keys: TypedKey[], enterGap: number, maxGap: number) {
  const hasHeldKey = keys.some(({ isHeld }) => isHeld)
  if (keys.length < MIN_CODE_LENGTH || hasHeldKey) return false
  const keysAfterFirst = keys.slice(1)
  const gaps = [...keysAfterFirst.map(({ gap }) => gap), enterGap]
  const pauses = gaps.filter((gap) => gap > maxGap)
  const allowedPauses = Math.floor(gaps.length / GAPS_PER_PAUSE)
  return pauses.length <= allowedPauses
}

/** The fields into which the keys were typed, each with its text before the first of these keys. */
function textsBeforeTyping(keys: TypedKey[]) {
  const textsBefore = new Map<HTMLInputElement, string>()
  for (const { field, textBefore } of keys) {
    const isFirstKeyInField = !textsBefore.has(field)
    if (isFirstKeyInField) textsBefore.set(field, textBefore)
  }
  return textsBefore
}

/**
 * Returns the index of a barcode's first key if an amount was typed by hand right before the barcode, otherwise 0.
 *
 * People pause after each digit of an amount, e.g. "1 2 6901234567892". So after several pauses, the barcode begins
 * behind the last long pause that is followed by enough digits. Shorter pauses can lie within the code of a slow
 * scanner. If there is only a single pause, it may come from the scanner and is ignored.
 */
function findBarcodeStart(keys: TypedKey[]) {
  const latestStart = keys.length - BARCODE_LENGTH
  let pauseCount = 0
  let barcodeStart = 0
  for (let index = 1; index <= latestStart; index++) {
    const { gap } = keys[index]
    if (gap > MAX_SCANNER_GAP) pauseCount++
    if (gap > MAX_SLOW_SCANNER_GAP) barcodeStart = index
  }
  const isScannerPause = pauseCount === 1
  return isScannerPause ? 0 : barcodeStart
}

/**
 * Removes an amount that was typed by hand right before a scanned barcode. The barcode must have been typed quickly:
 * the first digits of a long code from a slow scanner can look like an amount.
 */
function withoutAmountBefore(keys: TypedKey[], enterGap: number) {
  const barcodeKeys = keys.slice(findBarcodeStart(keys))
  const endsWithScannedBarcode = isTypedByScanner(barcodeKeys, enterGap, MAX_SCANNER_GAP)
  return endsWithScannedBarcode ? barcodeKeys : keys
}

export function findTypedCode(keys: TypedKey[], enterGap: number): TypedCode {
  const codeKeys = withoutAmountBefore(keys, enterGap)
  const isLongCode = codeKeys.length >= BARCODE_LENGTH
  const maxGap = isLongCode ? MAX_SLOW_SCANNER_GAP : MAX_SCANNER_GAP
  return {
    text: codeKeys.map(({ key }) => key).join(''),
    isScanned: isTypedByScanner(codeKeys, enterGap, maxGap),
    textsBefore: textsBeforeTyping(codeKeys),
  }
}

/** Matches a quantity or a price. Most barcodes have more digits. Keypads ignore a second point. */
const AMOUNT = /^\d{0,7}(\.[\d.]*)?$/

export const isAmountKey = ({ key }: KeyPress) => /[\d.]/.test(key)

/** Leaves out keys that a person has hit by mistake, e.g. "+" beside Enter. Codes keep all their characters. */
function withoutWrongKeys(keys: KeyPress[]) {
  const isTypedSlowly = keys.slice(1).every(({ gap }) => gap > MAX_SLOW_SCANNER_GAP)
  const canBeCode = keys.length >= MIN_CODE_LENGTH || !isTypedSlowly
  return canBeCode ? keys : keys.filter(isAmountKey)
}

/**
 * Whether the keys are an amount that was typed by hand, and not a short code from a scanner. A person needs longer than
 * a scanner for at least one key. Only two keys, or those of a "000" key, can be as quick.
 */
export function isTypedAmount(keys: KeyPress[]) {
  const amountKeys = withoutWrongKeys(keys)
  const text = amountKeys.map(({ key }) => key).join('')
  const canBeCode = text.length >= MIN_CODE_LENGTH && !text.includes('.')
  const maxGap = canBeCode ? MAX_SLOW_SCANNER_GAP : MAX_SCANNER_GAP
  // A short code can follow right after an amount, so a pause before its first key does not count.
  const lastKeys = amountKeys.slice(-MIN_CODE_LENGTH)
  const hasPause = lastKeys.slice(1).some(({ gap, isHeld }) => gap > maxGap || isHeld)
  const canBeQuick = amountKeys.length <= 2 || /^0+$/.test(text)
  return AMOUNT.test(text) && (hasPause || canBeQuick)
}
