import { isComposing } from '@/core/typing'

/** A longer gap between two keys (ms) ends a code. Some scanners pause within a code, but never this long. */
export const NEXT_KEY_TIMEOUT = 300
/**
 * How a scan differs from an amount that is typed by hand: it is at least this long, and most keys, including Enter,
 * follow the previous one within this time (ms).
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

function readKeys(keys: TypedKey[], enterGap: number): TypedCode {
  const gaps = [...keys.slice(1).map(({ gap }) => gap), enterGap]
  const slowGaps = gaps.filter((gap) => gap > MAX_SCANNER_GAP)
  // A scanner may be slow at every sixth key.
  const isQuick = slowGaps.length * 6 <= gaps.length
  const hasHeldKey = keys.some(({ isHeld }) => isHeld)
  return {
    text: keys.map(({ key }) => key).join(''),
    isScanned: keys.length >= MIN_CODE_LENGTH && isQuick && !hasHeldKey,
    // Reversed, so that the first key in each field determines its text.
    textsBefore: new Map([...keys].reverse().map(({ field, textBefore }) => [field, textBefore])),
  }
}

/**
 * Turns the keys that were typed before Enter into a code. If an amount was typed by hand right before a barcode, only
 * the barcode counts.
 */
export function findTypedCode(keys: TypedKey[], enterGap: number) {
  const pauses = keys.flatMap(({ gap }, index) => (index && gap > MAX_SCANNER_GAP ? [index] : []))
  // A single pause may be the scanner's own. Of several, the last one with enough characters for a barcode behind it
  // ends the amount.
  const codeStarts = pauses.slice(1).filter((index) => keys.length - index >= BARCODE_LENGTH)
  const code = readKeys(keys.slice(codeStarts.at(-1)), enterGap)
  return code.isScanned ? code : readKeys(keys, enterGap)
}
