import { stopAndOfferReload } from '@/core/lazyModule'
import { withTimeout } from '@/core/platform/timeout'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/** On a weak network the download takes nearly a minute. To reload earlier would only start it again. */
const DOWNLOAD_TIMEOUT = 60_000

const TOAST_OWNER = 'furtherPages'

let download: () => Promise<unknown>

/** Called at start-up with the function that downloads all pages but the first (`further.ts`). */
export function registerFurtherPages(downloadPages: typeof download) {
  download = downloadPages
}

async function downloadOrOfferReload() {
  const pages = await withTimeout(download(), DOWNLOAD_TIMEOUT)
  return pages ?? stopAndOfferReload('页面加载失败')
}

let running: Promise<unknown> | undefined

/**
 * Waits until all pages are downloaded, with a loading toast. Throws an error with a message if that fails; the next
 * call tries again.
 */
export function loadFurtherPages() {
  // Every call shows the toast, since another message may have replaced it.
  showLoading(PLEASE_WAIT, TOAST_OWNER)
  running ??= downloadOrOfferReload().finally(() => {
    running = undefined
    hideLoading(TOAST_OWNER)
  })
  return running
}
