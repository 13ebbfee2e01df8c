import { shallowReactive } from 'vue'

/** Collects the keys that a scanner types into a barcode. */
export class CodeReader {
  barcode = ''
  /** The code cannot be used yet. It stays visible, and the next key starts a new code. */
  _isReplacedNext = false

  constructor() {
    return shallowReactive(this)
  }

  /** Handles any key but Enter. Keys that type no character, such as Shift, are ignored. */
  press(key: string) {
    if (key === 'Backspace') this.type(this.barcode.slice(0, -1))
    else if (key.length === 1) this.type((this._isReplacedNext ? '' : this.barcode) + key)
  }

  type(text: string) {
    this.barcode = text
    this._isReplacedNext = false
  }

  keepUntilNextKey() {
    this._isReplacedNext = true
  }

  /** Returns the complete code and clears it for the next one. */
  takeCode() {
    const code = this.barcode.trim()
    this.type('')
    return code
  }
}
