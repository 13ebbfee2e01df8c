import { nextTick } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { showError, showTip } from './dialogs'

afterEach(() => void vi.useRealTimers())

const isShown = () => {
  const toast = document.querySelector<HTMLElement>('.van-toast')
  return !!toast && toast.style.display !== 'none'
}

test.each([
  ['tip', showTip],
  ['error', showError],
])('the same %s again stays as long again', async (_, show) => {
  vi.useFakeTimers()
  const wait = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time)
    await nextTick()
  }
  show('请选择客户！')
  await wait(2900)
  show('请选择客户！')
  await wait(2900)
  expect(isShown()).toBe(true)
  await wait(500)
  expect(isShown()).toBe(false)
})
