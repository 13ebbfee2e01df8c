import { isComposing } from '@/core/typing'

/** Some scanners wait within a code, but never for so many milliseconds. */
export const PAUSE = 300
/** An amount is shorter than a code. */
const SHORTEST = 6
/** So many milliseconds a scanner takes for a key on the average, apart from the few for which it waits. */
const PACE = 40
const SLOW = 60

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
  /** How long the quick keys have taken together. */
  _time = 0

  /** `_slow` counts the keys that came late, also the first one where a hand has typed what stands before it. */
  constructor(public _slow = 0) {}

  /** Takes a key that came so many milliseconds after the last one. */
  add({ key, repeat }: KeyboardEvent, after: number, place: HTMLInputElement) {
    // Only a hand holds a key.
    if (repeat) this._slow = Infinity
    else if (this.text) this.pause(after)
    this.text += key
    if (!this.before.has(place)) this.before.set(place, place.value)
  }

  pause(after: number) {
    if (after > SLOW) this._slow++
    else this._time += after
  }

  get isScanned() {
    const { length } = this.text
    // Enter is one of the keys.
    const isSteady = this._slow * 6 <= length + 1
    return length >= SHORTEST && isSteady && this._time <= PACE * (length - this._slow)
  }

  /** A hand has typed all of it, and the next key is late, too: a code may begin with that. */
  isOver(after: number) {
    return after > SLOW && this._slow >= Math.max(1, this.text.length - 1)
  }
}
