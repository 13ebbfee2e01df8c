import { shallowReactive } from 'vue'

/** Puts together a barcode from the keys that a scanner types one after another. */
export class CodeReader {
  barcode = ''
  /** Whether the next key starts a new barcode instead of continuing this one. */
  _isReplacedNext = false

  constructor() {
    return shallowReactive(this)
  }

  /** Handles any key but Enter. Keys that type no character, such as Shift, are ignored. */
  press(key: string) {
    if (key === 'Backspace') return this.setBarcode(this.barcode.slice(0, -1))
    const isCharacter = key.length === 1
    if (!isCharacter) return
    const typedBefore = this._isReplacedNext ? '' : this.barcode
    this.setBarcode(typedBefore + key)
  }

  setBarcode(barcode: string) {
    this.barcode = barcode
    this._isReplacedNext = false
  }

  /** Keeps a barcode visible that cannot be looked up yet. The next key starts a new one. */
  replaceOnNextKey() {
    this._isReplacedNext = true
  }

  /** Returns the complete barcode and clears the field for the next one. */
  takeCode() {
    const code = this.barcode.trim()
    this.setBarcode('')
    return code
  }
}
