import type { ServerResponse } from 'node:http'

/** Where answers wait until a test lets them go. */
export class Hold {
  _waiting: ServerResponse[] = []
  _release!: () => void
  _released = new Promise<void>((resolve) => (this._release = resolve))

  constructor(readonly id: string) {}

  async wait(response: ServerResponse) {
    response.setHeader('Hold', this.id)
    this._waiting.push(response)
    await this._released
  }

  /** Lets the answers go and tells how many of them are still expected. */
  release() {
    this._release()
    return this._waiting.filter(({ destroyed }) => !destroyed).length
  }

  get hasRequests() {
    return this._waiting.length > 0
  }
}
