import { isComposing } from '@/core/typing'

/** Some scanners wait within a code, but never for so many milliseconds. */
export const NEXT_KEY_TIMEOUT = 300
/** An amount is shorter than a code, or takes people longer for most keys, Enter among them. */
const MIN_CODE_LENGTH = 6
const MAX_SCANNER_GAP = 45
/** The length of a barcode. */
const BARCODE_LENGTH = 13

/**
 * What a key types, "Enter" also for the Tab that ends some codes. Nothing for a shortcut, which is the browser's, and for
 * a part of a word that an input method makes.
 */
export function typedKey(event: KeyboardEvent) {
  const { key = '', ctrlKey, metaKey } = event
  if (ctrlKey || metaKey || isComposing(event)) return ''
  return key === 'Tab' ? 'Enter' : key
}

/** A typed key: how many milliseconds after the last one it came, and what stood before where it went. */
export interface TypedKey {
  key: string
  gap: number
  field: HTMLInputElement
  textBefore: string
  /** Only a hand holds a key. */
  isHeld: boolean
}

/** What came key by key, from a scanner or from a hand. */
export interface TypedCode {
  text: string
  isScanned: boolean
  /** What stood before wherever it went: a tap may come within a code. */
  textsBefore: Map<HTMLInputElement, string>
}

function readKeys(keys: TypedKey[], enterGap: number): TypedCode {
  const gaps = [...keys.slice(1).map(({ gap: after }) => after), enterGap]
  const slow = gaps.filter((gap) => gap > MAX_SCANNER_GAP).length
  const isQuick = slow * 6 <= gaps.length && !keys.some(({ isHeld }) => isHeld)
  return {
    text: keys.map(({ key }) => key).join(''),
    isScanned: keys.length >= MIN_CODE_LENGTH && isQuick,
    // Of each place the first one counts.
    textsBefore: new Map(
      [...keys].reverse().map(({ field: place, textBefore: text }) => [place, text]),
    ),
  }
}

/** Reads what was typed until Enter came. A hand may have typed an amount right before a barcode: that is none of it. */
export function findTypedCode(keys: TypedKey[], enterGap: number) {
  const pauses = keys.flatMap(({ gap: after }, index) =>
    index && after > MAX_SCANNER_GAP ? [index] : [],
  )
  // A scanner may wait as well: one pause tells no hand, and what follows its own is shorter.
  const codeStarts = pauses.slice(1).filter((index) => keys.length - index >= BARCODE_LENGTH)
  const code = readKeys(keys.slice(codeStarts.at(-1)), enterGap)
  return code.isScanned ? code : readKeys(keys, enterGap)
}
