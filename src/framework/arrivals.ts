import { shallowReactive } from 'vue'
import { forEachConcurrently } from '@/core/concurrency'
import { messageOf } from '@/core/http'
import { withTimeout } from '@/core/platform/timeout'

/** Something on its way into a page: a scanned code, a ware, a picture. */
export interface Arrival {
  name: string
  /** Why it could not be had; nothing while it is being looked up. */
  fault?: string
  fetch: () => Promise<Fault>
}

/** Why something that was found could not be taken in, in words. */
type Fault = string | void

/** How long something is looked up before it is told as missing. */
const LOOKUP_TIMEOUT = 15_000

/** What is on its way into a page, and what could not be had, until it is fetched again or dropped. */
export class Arrivals {
  /** The latest first. */
  list: Arrival[] = []
  _running = new Set<Promise<unknown>>()

  constructor() {
    return shallowReactive(this)
  }

  get pending() {
    return this.list.filter(({ fault }) => !fault)
  }

  get failed() {
    return this.list.filter(({ fault }) => fault)
  }

  /** Looks something up and takes it in. Settles when it is there, or told as missing. */
  expect<Found>(
    name: string,
    find: () => Promise<Found>,
    accept: (found: Found) => Fault | Promise<Fault>,
    timeout = LOOKUP_TIMEOUT,
  ): Promise<void> {
    const fetch = async () => {
      const result = await withTimeout(
        find().then((found) => ({ found })),
        timeout,
      )
      return result ? accept(result.found) : '服务器没有回应'
    }
    return this.track(() => this._fetchAndList({ name, fetch }))
  }

  async _fetchAndList(arrival: Arrival) {
    this.list = [arrival, ...this.list]
    const fault = await arrival.fetch().catch(
      // A sign-in that has expired says nothing itself.
      (error: Error) => messageOf(error) || '登录已过期',
    )
    if (!fault) return this.remove(arrival)
    this.list = this.list.map((other) => (other === arrival ? { ...arrival, fault } : other))
  }

  /** Whoever waits for what is on its way waits for the end of this, too. */
  async track(run: () => Promise<void>) {
    const running = run()
    this._running.add(running)
    await running.finally(() => this._running.delete(running))
  }

  /** Waits for all that is on its way by now. */
  waitForAll() {
    return Promise.allSettled(this._running)
  }

  remove(arrival: Arrival) {
    this.list = this.list.filter((other) => other !== arrival)
  }

  /** Fetches everything again that could not be had, in its order. */
  retry() {
    const failed = this.failed.reverse()
    this.list = this.pending
    return this.track(() =>
      forEachConcurrently(failed, ({ name, fetch }) => this._fetchAndList({ name, fetch })),
    )
  }
}
