import { isComposing } from '@/core/typing'

/**
 * If no key follows within this time (ms), the code has ended. Some scanners pause within a code, but never this long.
 */
export const NEXT_KEY_TIMEOUT = 300
/** A text with fewer characters counts as typed by hand. */
const MIN_CODE_LENGTH = 6
/** A scanner types most keys, including Enter, within this time after the previous key (ms). People are slower. */
const MAX_SCANNER_GAP = 45
/** Right after an amount typed by hand, only a barcode with at least this many digits is recognised. */
const BARCODE_LENGTH = 13
/** Scanners pause now and then: one in this many gaps between keys may be longer than `MAX_SCANNER_GAP`. */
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

/** A key press in `field`. `gap` is the time since the previous key (ms), `textBefore` the field's earlier text. */
export interface TypedKey {
  key: string
  gap: number
  field: HTMLInputElement
  textBefore: string
  /** Whether the key was held down. Scanners never hold a key. */
  isHeld: boolean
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

/** Whether the keys came as quickly as from a scanner. `enterGap` is the time from the last key to Enter (ms). */
function isTypedByScanner(keys: TypedKey[], enterGap: number) {
  const hasHeldKey = keys.some(({ isHeld }) => isHeld)
  if (keys.length < MIN_CODE_LENGTH || hasHeldKey) return false
  const keysAfterFirst = keys.slice(1)
  const gaps = [...keysAfterFirst.map(({ gap }) => gap), enterGap]
  const pauses = gaps.filter((gap) => gap > MAX_SCANNER_GAP)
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
 * behind the last pause that is followed by enough digits. A single pause may come from the scanner and is ignored.
 */
function findBarcodeStart(keys: TypedKey[]) {
  const latestStart = keys.length - BARCODE_LENGTH
  const startsAfterPause: number[] = []
  for (let index = 1; index <= latestStart; index++) {
    const followsPause = keys[index].gap > MAX_SCANNER_GAP
    if (followsPause) startsAfterPause.push(index)
  }
  const isScannerPause = startsAfterPause.length === 1
  return isScannerPause ? 0 : (startsAfterPause.at(-1) ?? 0)
}

/** Removes an amount that was typed by hand right before a scanned barcode. */
function withoutAmountBefore(keys: TypedKey[], enterGap: number) {
  const barcodeKeys = keys.slice(findBarcodeStart(keys))
  const endsWithScannedBarcode = isTypedByScanner(barcodeKeys, enterGap)
  return endsWithScannedBarcode ? barcodeKeys : keys
}

export function findTypedCode(keys: TypedKey[], enterGap: number): TypedCode {
  const codeKeys = withoutAmountBefore(keys, enterGap)
  return {
    text: codeKeys.map(({ key }) => key).join(''),
    isScanned: isTypedByScanner(codeKeys, enterGap),
    textsBefore: textsBeforeTyping(codeKeys),
  }
}
