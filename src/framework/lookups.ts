import { forEachConcurrently } from '@/core/concurrency'
import { messageOf } from '@/core/http'
import { failAfterTimeout } from '@/core/platform/timeout'

/** A search for something that is added to a page, e.g. for the goods with a scanned barcode. */
export interface Lookup {
  /** What is looked up, e.g. a barcode. Shown to the user. */
  name: string
  /** Why the lookup has failed; undefined while it is running. */
  fault?: string
  /** Runs the lookup and adds the result to the page. Throws an error if either fails. */
  findAndAccept: () => Promise<void>
}

/** The error message if the result of a lookup could not be added to the page; undefined if it was added. */
type Fault = string | void

/** The message for a failed lookup. The error of an expired sign-in has no message of its own. */
const faultOf = (error: unknown) => messageOf(error as Error) || '登录已过期'

/** How long a lookup may take before it counts as failed (ms). */
const LOOKUP_TIMEOUT = 15_000

/**
 * The lookups of a page, e.g. for scanned goods, that are still running or have failed. A failed lookup stays in the
 * list until the user retries or dismisses it.
 */
export class Lookups {
  /** Newest first. */
  list: Lookup[] = []
  _tracked = new Set<Promise<unknown>>()

  get running() {
    return this.list.filter(({ fault }) => !fault)
  }

  get failed() {
    return this.list.filter(({ fault }) => fault)
  }

  /**
   * Runs the lookup `find` and passes its result to `accept`, which adds it to the page. Never throws an error: if
   * `find` fails or `accept` returns an error message, `failed` contains the lookup.
   */
  run<Found>(
    name: string,
    find: () => Promise<Found>,
    accept: (found: Found) => Fault | Promise<Fault>,
    timeout = LOOKUP_TIMEOUT,
  ): Promise<void> {
    const findAndAccept = async () => {
      const found = await failAfterTimeout(find(), timeout, '服务器没有回应')
      const fault = await accept(found)
      if (fault) throw new Error(fault)
    }
    return this.track(() => this._addAndRun({ name, findAndAccept }))
  }

  async _addAndRun(lookup: Lookup) {
    this.list = [lookup, ...this.list]
    try {
      await lookup.findAndAccept()
      this.remove(lookup)
    } catch (error) {
      const failedLookup = { ...lookup, fault: faultOf(error) }
      this.list = this.list.map((other) => (other === lookup ? failedLookup : other))
    }
  }

  /** Runs lookups, and makes `waitForAll` wait for them. */
  async track(run: () => Promise<void>) {
    const running = run()
    this._tracked.add(running)
    await running.finally(() => this._tracked.delete(running))
  }

  /** Waits for all lookups that are running now, but not for later ones. */
  waitForAll() {
    return Promise.allSettled(this._tracked)
  }

  remove(lookup: Lookup) {
    this.list = this.list.filter((other) => other !== lookup)
  }

  retry() {
    const oldestFirst = [...this.failed].reverse()
    this.list = this.running
    const retryLookup = (lookup: Lookup) => this._addAndRun({ ...lookup, fault: undefined })
    return this.track(() => forEachConcurrently(oldestFirst, retryLookup))
  }
}
