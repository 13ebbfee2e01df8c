import { isComposing } from '@/core/typing'

/** Some scanners wait within a code, but never for so many milliseconds. */
export const PAUSE = 300
/** An amount is shorter than a code, or takes people longer for most keys, Enter among them. */
const SHORTEST = 6
const PACE = 40

/**
 * What a key types, "Enter" also for the Tab that ends some codes. Nothing for a shortcut, which is the browser's, and for
 * a part of a word that an input method makes.
 */
export function keyOf(event: KeyboardEvent) {
  const { key = '', ctrlKey, metaKey } = event
  if (ctrlKey || metaKey || isComposing(event)) return ''
  return key === 'Tab' ? 'Enter' : key
}

/** What came key by key, from a scanner or from a hand. */
export class TypedCode {
  text = ''
  /** What stood before wherever it went: a tap may come within a code. */
  before = new Map<HTMLInputElement, string>()
  /** How many keys came as late as from a hand. */
  _slow = 0

  /** Takes a key that came so many milliseconds after the last one. */
  add({ key, repeat }: KeyboardEvent, after: number, place: HTMLInputElement) {
    // Only a hand holds a key.
    if (repeat) this._slow = Infinity
    else if (this.text) this.pause(after)
    this.text += key
    if (!this.before.has(place)) this.before.set(place, place.value)
  }

  pause(after: number) {
    if (after > PACE) this._slow++
  }

  get isScanned() {
    return this.text.length >= SHORTEST && this._slow * 6 <= this.text.length + 1
  }

  /** A hand has typed all of it, and the next key is late, too: a code may begin with that. */
  isOver(after: number) {
    return after > PACE && this._slow > 0 && this._slow === this.text.length - 1
  }
}
