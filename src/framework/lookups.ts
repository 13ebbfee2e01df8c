import { shallowReactive } from 'vue'
import { forEachConcurrently } from '@/core/concurrency'
import { messageOf } from '@/core/http'
import { withTimeout } from '@/core/platform/timeout'

/** Something that is looked up for a page, e.g. a scanned barcode, a ware or a picture. */
export interface Lookup {
  name: string
  /** Why the lookup has failed; undefined while it is running. */
  fault?: string
  /** Runs the lookup and adds the result to the page. */
  findAndAccept: () => Promise<Fault>
}

/** A message why the result of a lookup could not be added to the page; undefined if it was added. */
type Fault = string | void

/** How long a lookup may take before it counts as failed (ms). */
const LOOKUP_TIMEOUT = 15_000

/**
 * The lookups of a page that are still running or have failed. A failed lookup stays in the list until the user retries
 * or dismisses it.
 */
export class Lookups {
  /** Newest first. */
  list: Lookup[] = []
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

  /**
   * Runs the lookup `find` and passes its result to `accept`. If the lookup fails, the promise still resolves, and
   * `failed` contains the lookup.
   */
  run<Found>(
    name: string,
    find: () => Promise<Found>,
    accept: (found: Found) => Fault | Promise<Fault>,
    timeout = LOOKUP_TIMEOUT,
  ): Promise<void> {
    const fetch = async () => {
      // `withTimeout` returns undefined after a timeout. A lookup may also return undefined, so its result is wrapped.
      const lookup = find().then((found) => ({ found }))
      const result = await withTimeout(lookup, timeout)
      return result ? accept(result.found) : '服务器没有回应'
    }
    return this.track(() => this._runAndList({ name, findAndAccept: fetch }))
  }

  async _runAndList(arrival: Lookup) {
    this.list = [arrival, ...this.list]
    const fault = await arrival.findAndAccept().catch(
      // The error of an expired sign-in has no message.
      (error: Error) => messageOf(error) || '登录已过期',
    )
    if (fault)
      this.list = this.list.map((other) => (other === arrival ? { ...arrival, fault } : other))
    else this.remove(arrival)
  }

  /** Runs one or more lookups, and makes `waitForAll` wait for their end. */
  async track(run: () => Promise<void>) {
    const running = run()
    this._running.add(running)
    await running.finally(() => this._running.delete(running))
  }

  /** Waits for all lookups that are running now, but not for later ones. */
  waitForAll() {
    return Promise.allSettled(this._running)
  }

  remove(arrival: Lookup) {
    this.list = this.list.filter((other) => other !== arrival)
  }

  /** Retries all failed lookups, oldest first. */
  retry() {
    const oldestFirst = this.failed.reverse()
    this.list = this.pending
    const retryLookup = ({ name, findAndAccept: fetch }: Lookup) =>
      this._runAndList({ name, findAndAccept: fetch })
    return this.track(() => forEachConcurrently(oldestFirst, retryLookup))
  }
}
