import { sleep } from '../comDriver'

const NAVIGATION_TIMEOUT = 10_000

/**
 * Replaces this page by another one. If that has not loaded after 10 seconds, the client stops loading it and stays
 * open. Otherwise the page could change much later and discard what the user has begun meanwhile.
 */
export async function leaveClientFor(address: string) {
  location.replace(address)
  await sleep(NAVIGATION_TIMEOUT)
  window.stop()
}
