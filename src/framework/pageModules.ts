import { stopAndOfferReload } from '@/core/lazyModule'
import { withTimeout } from '@/core/platform/timeout'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/**
 * How long the download of the page modules may take (ms). After that, the user is asked whether to reload the client.
 * On a weak network the download takes nearly a minute, and a reload would start it again from the beginning.
 */
const DOWNLOAD_TIMEOUT = 60_000

const TOAST_OWNER = 'pageModules'

let downloadModules: () => Promise<unknown>

/**
 * Sets the function that downloads `further.ts`, i.e. the modules of all pages except the first. Called at start-up.
 */
export function setPageModuleLoader(loader: typeof downloadModules) {
  downloadModules = loader
}

async function downloadOrOfferReload() {
  const modules = await withTimeout(downloadModules(), DOWNLOAD_TIMEOUT)
  if (!modules) stopAndOfferReload('页面加载失败')
}

let runningDownload: Promise<unknown> | undefined

function endDownload() {
  runningDownload = undefined
  hideLoading(TOAST_OWNER)
}

/**
 * Shows a loading toast until the modules of all pages are downloaded. Throws an error if the download fails. The next
 * call then starts the download again.
 */
export function loadAllPageModules() {
  // Every call shows the toast, since another message may have replaced it.
  showLoading(PLEASE_WAIT, TOAST_OWNER)
  runningDownload ??= downloadOrOfferReload().finally(endDownload)
  return runningDownload
}
