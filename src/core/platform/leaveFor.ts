import { sleep } from '../comDriver'

const NAVIGATION_TIMEOUT = 10_000

/**
 * Leaves for another page, in place of this one. Where it does not come in time this one stays: later it would take what
 * was begun here meanwhile.
 */
export async function leaveFor(address: string) {
  location.replace(address)
  await sleep(NAVIGATION_TIMEOUT)
  window.stop()
}
