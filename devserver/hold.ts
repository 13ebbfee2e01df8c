import type { ServerResponse } from 'node:http'

/** Keeps responses back until a test releases them. */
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

  /** Releases the responses. Returns how many of their clients are still connected. */
  release() {
    this._release()
    return this._waiting.filter(({ destroyed }) => !destroyed).length
  }

  get hasRequests() {
    return this._waiting.length > 0
  }
}
