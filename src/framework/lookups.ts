import { forEachConcurrently } from '@/core/concurrency'
import { messageOf } from '@/core/http'
import { withTimeout } from '@/core/platform/timeout'

/** A lookup whose result is added to a page, e.g. of the ware with a scanned barcode. */
export interface Lookup {
  /** What is looked up, e.g. a barcode. Shown to the user. */
  name: string
  /** Why the lookup has failed; undefined while it is running. */
  fault?: string
  /** Runs the lookup and adds the result to the page. */
  findAndAccept: () => Promise<Fault>
}

/** The error message if the result of a lookup could not be added to the page; undefined if it was added. */
type Fault = string | void

/** How long a lookup may take before it counts as failed (ms). */
const LOOKUP_TIMEOUT = 15_000

/**
 * The lookups for a page (e.g. of scanned goods) that are still running or have failed. A failed lookup stays in the
 * list until the user retries or dismisses it.
 */
export class Lookups {
  /** Newest first. */
  list: Lookup[] = []
  _running = new Set<Promise<unknown>>()

  get pending() {
    return this.list.filter(({ fault }) => !fault)
  }

  get failed() {
    return this.list.filter(({ fault }) => fault)
  }

  /**
   * Runs the lookup `find` and passes its result to `accept`, which adds it to the page. The promise never rejects: if
   * `find` fails or `accept` returns an error message, `failed` contains the lookup.
   */
  run<Found>(
    name: string,
    find: () => Promise<Found>,
    accept: (found: Found) => Fault | Promise<Fault>,
    timeout = LOOKUP_TIMEOUT,
  ): Promise<void> {
    const findAndAccept = async () => {
      // `withTimeout` returns undefined after a timeout. `find` may also return undefined, so its result is wrapped.
      const wrappedResult = find().then((found) => ({ found }))
      const response = await withTimeout(wrappedResult, timeout)
      if (!response) return '服务器没有回应'
      return accept(response.found)
    }
    return this.track(() => this._runAndList({ name, findAndAccept }))
  }

  async _runAndList(lookup: Lookup) {
    this.list = [lookup, ...this.list]
    // The error of an expired sign-in has no message.
    const faultOf = (error: Error) => messageOf(error) || '登录已过期'
    const fault = await lookup.findAndAccept().catch(faultOf)
    if (!fault) {
      this.remove(lookup)
      return
    }
    const failedLookup = { ...lookup, fault }
    this.list = this.list.map((other) => (other === lookup ? failedLookup : other))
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

  remove(lookup: Lookup) {
    this.list = this.list.filter((other) => other !== lookup)
  }

  /** Retries all failed lookups, oldest first. */
  retry() {
    const oldestFirst = [...this.failed].reverse()
    this.list = this.pending
    const retryLookup = (lookup: Lookup) => this._runAndList({ ...lookup, fault: undefined })
    return this.track(() => forEachConcurrently(oldestFirst, retryLookup))
  }
}
