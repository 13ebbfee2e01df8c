import { sleep } from '../comDriver'

const NAVIGATION_TIMEOUT = 10_000

/**
 * Loads another web page in place of this web app. If that takes more than 10 seconds, loading is stopped and the app
 * stays open. Otherwise the browser could still leave the app minutes later, while the user enters data.
 */
export async function navigateTo(url: string) {
  location.replace(url)
  await sleep(NAVIGATION_TIMEOUT)
  window.stop()
}
