import { shallowReactive } from 'vue'

/** A scanned code that is being looked up, or why it has not been counted. */
export interface Scan {
  code: string
  missed?: string
}

/** What a scanner types, one code after the other, and what has become of each. */
export class ScannedCodes {
  /** The code that is coming in. */
  barcode = ''
  /** It came too early: the next one takes its place. */
  _refused = false
  /** The latest first. */
  scans: Scan[] = []
  /** Settles when every code so far has been counted, or told as missed. */
  settled: Promise<unknown> = Promise.resolve()
  _count: (code: string) => Promise<string | undefined>

  /** `count` answers in words why a code could not be counted. */
  constructor(count: (code: string) => Promise<string | undefined>) {
    this._count = count
    return shallowReactive(this) as this
  }

  get missed() {
    return this.scans.filter(({ missed }) => missed)
  }

  get isSearching() {
    return this.scans.some(({ missed }) => !missed)
  }

  /** A key other than Enter: only what codes are made of counts. */
  press(key: string) {
    if (key === 'Backspace') this.type(this.barcode.slice(0, -1))
    else if (/^[\w-]$/.test(key)) this.type((this._refused ? '' : this.barcode) + key)
  }

  type(text: string) {
    this.barcode = text
    this._refused = false
  }

  refuse() {
    this._refused = true
  }

  /** The code is complete; the next one may come at once. */
  enter() {
    const code = this.barcode.trim()
    this.type('')
    if (code) this._scan(code)
  }

  _scan(code: string) {
    this.settled = Promise.all([this.settled, this._follow({ code })]).then(() => {})
  }

  async _follow(scan: Scan) {
    this.scans = [scan, ...this.scans]
    const missed = await this._count(scan.code).catch(
      // A sign-in that has expired says nothing itself.
      (error: Error) => error.message || '登录已过期',
    )
    if (!missed) return this.forget(scan)
    this.scans = this.scans.map((other) => (other === scan ? { ...scan, missed } : other))
  }

  forget(scan: Scan) {
    this.scans = this.scans.filter((other) => other !== scan)
  }

  /** Takes all codes again that have not been counted. */
  retry() {
    for (const scan of this.missed) {
      this.forget(scan)
      this._scan(scan.code)
    }
  }
}
