import { stopAndOfferReload } from '@/core/lazyModule'
import { withTimeout } from '@/core/platform/timeout'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/** On a weak network the download takes nearly a minute. To reload earlier would only start it again. */
const DOWNLOAD_TIMEOUT = 60_000

let download: () => Promise<unknown>

/** Called at start-up with the function that downloads all pages but the first (`further.ts`). */
export const registerFurtherPages = (find: typeof download) => void (download = find)

const downloadOrOfferReload = async () =>
  (await withTimeout(download(), DOWNLOAD_TIMEOUT)) ?? stopAndOfferReload('页面加载失败')

let running: Promise<unknown> | undefined

/**
 * Waits until all pages are downloaded, with a loading toast. Throws an error with a message if that fails; the next
 * call tries again.
 */
export function loadFurtherPages() {
  // Also for further calls, since another message may have replaced the toast.
  showLoading(PLEASE_WAIT, download)
  return (running ??= downloadOrOfferReload().finally(() => {
    running = undefined
    hideLoading(download)
  }))
}
