import { stopAndOfferReload } from '@/core/lazyModule'
import { withTimeout } from '@/core/platform/timeout'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/**
 * After this time (ms), the user is asked whether to reload the client. On a weak network the download takes nearly a
 * minute, and a reload would start it again from the beginning.
 */
const DOWNLOAD_TIMEOUT = 60_000

const TOAST_OWNER = 'furtherPages'

let download: () => Promise<unknown>

/** Sets the function that downloads all pages but the first (`further.ts`). Called at start-up. */
export function setPageModuleLoader(downloadPages: typeof download) {
  download = downloadPages
}

async function downloadOrOfferReload() {
  const pages = await withTimeout(download(), DOWNLOAD_TIMEOUT)
  if (!pages) stopAndOfferReload('页面加载失败')
}

let running: Promise<unknown> | undefined

/**
 * Shows a loading toast until all pages are downloaded. If the download fails, throws an error; the next call starts the
 * download again.
 */
export function loadAllPageModules() {
  // Every call shows the toast, since another message may have replaced it.
  showLoading(PLEASE_WAIT, TOAST_OWNER)
  running ??= downloadOrOfferReload().finally(() => {
    running = undefined
    hideLoading(TOAST_OWNER)
  })
  return running
}
