import type { ServerResponse } from 'node:http'

/** Where answers wait until a test lets them go. */
export class Hold {
  _waiting: ServerResponse[] = []
  _open!: () => void
  _opened = new Promise<void>((resolve) => (this._open = resolve))

  constructor(readonly id: string) {}

  async wait(response: ServerResponse) {
    response.setHeader('Hold', this.id)
    this._waiting.push(response)
    await this._opened
  }

  /** Lets the answers go and tells how many of them are still expected. */
  release() {
    this._open()
    return this._waiting.filter(({ destroyed }) => !destroyed).length
  }

  get asked() {
    return this._waiting.length > 0
  }
}
