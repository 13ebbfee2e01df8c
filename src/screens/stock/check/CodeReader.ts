import { shallowReactive } from 'vue'

/** The code that a scanner is typing, key by key. */
export class CodeReader {
  barcode = ''
  /** It came too early: the next one takes its place. */
  _isReplacedNext = false

  constructor() {
    return shallowReactive(this)
  }

  /** A key other than Enter: all that can be printed counts. */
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

  /** The complete code; the next one may come at once. */
  takeCode() {
    const code = this.barcode.trim()
    this.type('')
    return code
  }
}
