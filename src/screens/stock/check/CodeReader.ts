import { shallowReactive } from 'vue'

/** Puts together a barcode from the keys that a scanner types one after another. */
export class CodeReader {
  barcode = ''
  _nextKeyStartsNewCode = false

  constructor() {
    return shallowReactive(this)
  }

  /** Adds the typed character to the barcode; Backspace removes the last one. Other keys, such as Shift, do nothing. */
  press(key: string) {
    if (key === 'Backspace') return this.setBarcode(this.barcode.slice(0, -1))
    const isCharacter = key.length === 1
    if (!isCharacter) return
    const charactersBefore = this._nextKeyStartsNewCode ? '' : this.barcode
    this.setBarcode(charactersBefore + key)
  }

  setBarcode(barcode: string) {
    this.barcode = barcode
    this._nextKeyStartsNewCode = false
  }

  /**
   * Keeps the barcode visible until the next key starts a new one. Called if the barcode cannot be looked up yet,
   * because the user has not chosen a store.
   */
  startNewCodeOnNextKey() {
    this._nextKeyStartsNewCode = true
  }

  takeCode() {
    const code = this.barcode.trim()
    this.setBarcode('')
    return code
  }
}
