import { isComposing } from '@/core/typing'

/** A longer gap between two keys (ms) ends a code. Some scanners pause within a code, but never this long. */
export const NEXT_KEY_TIMEOUT = 300
/**
 * How a scan differs from an amount that is typed by hand: it has at least this many characters, and most keys,
 * including Enter, follow the previous key within this time (ms).
 */
const MIN_CODE_LENGTH = 6
const MAX_SCANNER_GAP = 45
/** The usual length of a barcode. */
const BARCODE_LENGTH = 13

/**
 * The character that a key types, or its name. Tab counts as Enter, since some scanners end a code with it. Empty for
 * shortcuts, and while an input method composes a word.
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
   * The text of each field before the code was typed. There are several if the user has tapped another field meanwhile.
   */
  textsBefore: Map<HTMLInputElement, string>
}

/** Joins keys to one code. `enterGap` is the time from the last key to Enter (ms). */
function joinKeys(keys: TypedKey[], enterGap: number): TypedCode {
  const gaps = [...keys.slice(1).map(({ gap }) => gap), enterGap]
  const slowGaps = gaps.filter((gap) => gap > MAX_SCANNER_GAP)
  // A scanner may be slow at every sixth key.
  const isQuick = slowGaps.length <= gaps.length / 6
  const hasHeldKey = keys.some(({ isHeld }) => isHeld)
  const textsBefore = new Map<HTMLInputElement, string>()
  // From the last key to the first, so that the first key in each field determines its text.
  for (const { field, textBefore } of [...keys].reverse()) textsBefore.set(field, textBefore)
  return {
    text: keys.map(({ key }) => key).join(''),
    isScanned: keys.length >= MIN_CODE_LENGTH && isQuick && !hasHeldKey,
    textsBefore,
  }
}

/**
 * Turns the keys that were typed before Enter into a code. If an amount was typed by hand right before a barcode, only
 * the barcode counts.
 */
export function findTypedCode(keys: TypedKey[], enterGap: number) {
  const indexes = keys.map((_key, index) => index)
  const pauses = indexes.slice(1).filter((index) => keys[index].gap > MAX_SCANNER_GAP)
  // The first pause may be the scanner's own. Of the others, the last one that is followed by enough characters for a
  // barcode ends the amount.
  const barcodeStarts = pauses.slice(1).filter((index) => keys.length - index >= BARCODE_LENGTH)
  const barcode = joinKeys(keys.slice(barcodeStarts.at(-1) ?? 0), enterGap)
  return barcode.isScanned ? barcode : joinKeys(keys, enterGap)
}
