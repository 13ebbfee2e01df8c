import { codeMissing } from '@/core/late'
import { atMost } from '@/core/platform/atMost'
import { hideLoading, PLEASE_WAIT, showLoading } from './dialogs'
import { screenOf } from './registry'

/** How long who needs something waits for an answer. */
const PATIENCE = 15_000

let load: () => Promise<unknown>

/** Start-up says where all that follows the first page comes from. */
export const registerFurther = (find: typeof load) => void (load = find)

async function wait() {
  showLoading(PLEASE_WAIT, load)
  const code = await atMost(load(), PATIENCE).finally(() => hideLoading(load))
  if (!code) await codeMissing('页面加载失败')
}

let waiting: Promise<void> | undefined

/** Waits for it, and shows that. A failure has words, and the next call tries again. */
export const loadFurther = () => (waiting ??= wait().finally(() => (waiting = undefined)))

/** A screen component by its tag, which may still be on its way. */
export async function findScreen(tag: string) {
  if (!screenOf(tag)) await loadFurther()
  return screenOf(tag)!
}
