import { offerReload } from '@/core/lazyModule'
import { withTimeout } from '@/core/platform/timeout'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/** On a weak signal all of it takes nearly a minute, and a fresh start begins with nothing again. */
const DOWNLOAD_TIMEOUT = 60_000

let download: () => Promise<unknown>

/** Start-up says where all that follows the first page comes from. */
export const registerFurtherPages = (find: typeof download) => void (download = find)

const downloadOrOfferReload = async () =>
  (await withTimeout(download(), DOWNLOAD_TIMEOUT)) ?? offerReload('页面加载失败')

let running: Promise<unknown> | undefined

/** Waits for it, and shows that. A failure has words, and the next call tries again. */
export function loadFurtherPages() {
  // Whoever asks meanwhile sees it, too: other messages may have come since.
  showLoading(PLEASE_WAIT, download)
  return (running ??= downloadOrOfferReload().finally(() => {
    running = undefined
    hideLoading(download)
  }))
}
