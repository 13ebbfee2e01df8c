import { sleep } from '../comDriver'

const NAVIGATION_TIMEOUT = 10_000

/**
 * Replaces the client by another web page. If that page has not loaded after 10 seconds, loading is stopped and the
 * client stays open. Otherwise the browser could still leave the client minutes later, while the user enters data.
 */
export async function navigateTo(address: string) {
  location.replace(address)
  await sleep(NAVIGATION_TIMEOUT)
  window.stop()
}
