import { codeMissing } from '@/core/late'
import { atMost } from '@/core/platform/atMost'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'

/** How long who needs something waits for an answer. */
const PATIENCE = 15_000

let load: () => Promise<unknown>

/** Start-up says where all that follows the first page comes from. */
export const registerFurther = (find: typeof load) => void (load = find)

const wait = async () => (await atMost(load(), PATIENCE)) ?? codeMissing('页面加载失败')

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
