import { offerFreshStart } from '@/core/late'
import { atMost } from '@/core/platform/atMost'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/** On a weak signal all of it takes nearly a minute, and a fresh start begins with nothing again. */
const PATIENCE = 60_000

let load: () => Promise<unknown>

/** Start-up says where all that follows the first page comes from. */
export const registerFurther = (find: typeof load) => void (load = find)

const wait = async () => (await atMost(load(), PATIENCE)) ?? offerFreshStart('页面加载失败')

let waiting: Promise<unknown> | undefined

/** Waits for it, and shows that. A failure has words, and the next call tries again. */
export function loadFurther() {
  // Whoever asks meanwhile sees it, too: other messages may have come since.
  showLoading(PLEASE_WAIT, load)
  return (waiting ??= wait().finally(() => {
    waiting = undefined
    hideLoading(load)
  }))
}
