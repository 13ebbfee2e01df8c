import { isComposing } from '@/core/typing'

/** If no key follows within this time (ms), the code has ended. Some scanners pause within a code, but never this long. */
export const NEXT_KEY_TIMEOUT = 300
/** A text with fewer characters counts as typed by hand. */
const MIN_CODE_LENGTH = 6
/** A scanner types most keys, including Enter, within this time after the previous key (ms). People are slower. */
const MAX_SCANNER_GAP = 45
/** The usual length of a barcode. */
const BARCODE_LENGTH = 13

/**
 * The character that a key types, or the name of a key such as Shift. Tab counts as Enter, because some scanners end a
 * code with Tab. Returns an empty text for shortcuts, and while an input method composes a word.
 */
export function typedKey(event: KeyboardEvent) {
  const { key = '', ctrlKey, metaKey } = event
  if (ctrlKey || metaKey || isComposing(event)) return ''
  return key === 'Tab' ? 'Enter' : key
}

/** A key press: the time since the previous one (ms), the element it went to, and the text that was there before. */
export interface TypedKey {
  key: string
  gap: number
  field: HTMLInputElement
  textBefore: string
  /** Whether the key was held down. Scanners do not do that. */
  isHeld: boolean
}

/** Text that was typed key by key, by a scanner or by hand. */
export interface TypedCode {
  text: string
  isScanned: boolean
  /**
   * The fields into which the code was typed, each with its text before that. There are several fields if the user has
   * tapped another one while the code was typed.
   */
  textsBefore: Map<HTMLInputElement, string>
}

/** Joins keys to one code. `enterGap` is the time from the last key to Enter (ms). */
function joinKeys(keys: TypedKey[], enterGap: number): TypedCode {
  const gaps = [...keys.slice(1).map(({ gap }) => gap), enterGap]
  const slowGaps = gaps.filter((gap) => gap > MAX_SCANNER_GAP)
  // Scanners pause now and then, so one gap in six may be long.
  const isQuick = slowGaps.length <= gaps.length / 6
  const hasHeldKey = keys.some(({ isHeld }) => isHeld)
  const textsBefore = new Map<HTMLInputElement, string>()
  for (const { field, textBefore } of keys) {
    const isFirstKeyInField = !textsBefore.has(field)
    if (isFirstKeyInField) textsBefore.set(field, textBefore)
  }
  return {
    text: keys.map(({ key }) => key).join(''),
    isScanned: keys.length >= MIN_CODE_LENGTH && isQuick && !hasHeldKey,
    textsBefore,
  }
}

/**
 * Finds where a barcode begins if an amount was typed by hand right before it. Returns the index of its first key, or 0 if
 * there is no amount. The barcode follows a pause, but never the first one: scanners also pause within a code.
 */
function findBarcodeStart(keys: TypedKey[]) {
  let pauseCount = 0
  let barcodeStart = 0
  for (const [index, { gap }] of keys.entries()) {
    const followsPause = index > 0 && gap > MAX_SCANNER_GAP
    if (!followsPause) continue
    pauseCount++
    const isLongEnough = keys.length - index >= BARCODE_LENGTH
    if (pauseCount > 1 && isLongEnough) barcodeStart = index
  }
  return barcodeStart
}

/**
 * Turns the keys that were typed before Enter into a code. If an amount was typed by hand right before a barcode, only
 * the barcode counts.
 */
export function findTypedCode(keys: TypedKey[], enterGap: number) {
  const barcode = joinKeys(keys.slice(findBarcodeStart(keys)), enterGap)
  return barcode.isScanned ? barcode : joinKeys(keys, enterGap)
}
