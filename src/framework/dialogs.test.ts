/*
 * Checks how long toasts stay on the screen and which message or dialog has to wait for another.
 * The tests read the elements that Vant renders. For toasts they move a fake clock, so the waits
 * add up against the 1.5 seconds of reading time and the 3 seconds that a message lasts.
 */
import { nextTick } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { hideLoading, showAlert, showAsk, showError, showLoading, showTip } from './dialogs'

afterEach(() => void vi.useRealTimers())

/**
 * A toast that is hidden by its style can still contain its text, so it counts as no toast.
 */
const shown = () => {
  const toast = document.querySelector<HTMLElement>('.van-toast')
  return toast && toast.style.display !== 'none' ? toast.textContent : ''
}
async function wait(time: number) {
  await vi.advanceTimersByTimeAsync(time)
  await nextTick()
}

test.each([
  ['tip', showTip],
  ['error', showError],
])('the same %s shown again stays for its full time', async (_, show) => {
  vi.useFakeTimers()
  show('请选择客户！')
  await wait(2900)
  show('请选择客户！')
  await wait(2900)
  expect(shown()).toBe('请选择客户！')
  // The repeat came at 2900 ms, so the message ends about 5900 ms after the start. This wait
  // reaches 6300 ms.
  await wait(500)
  expect(shown()).toBe('')
})

test('a loading toast waits until the previous message could be read', async () => {
  vi.useFakeTimers()
  showTip('保存成功！')
  showLoading()
  await wait(1400)
  expect(shown()).toBe('保存成功！')
  await wait(100)
  expect(shown()).toBe('通讯中...')
  hideLoading()
  await wait(500)
  expect(shown()).toBe('')

  showTip('保存成功！')
  showLoading()
  await wait(100)
  hideLoading()
  await wait(2000)
  expect(shown()).toBe('保存成功！')
})

test('an error disappears early if the retry has ended', async () => {
  vi.useFakeTimers()
  showError('服务器繁忙，请稍后重试！')
  await wait(1200)
  showLoading()
  await wait(100)
  hideLoading()
  expect(shown()).toBe('服务器繁忙，请稍后重试！')
  // This is 2000 ms after the error appeared: past the 1500 ms for reading, but short of the full
  // 3000 ms.
  await wait(700)
  expect(shown()).toBe('')
})

test('an alert waits until the question on the screen is answered', async () => {
  const dialog = () => document.querySelector('.van-dialog')?.textContent
  const answer = async (name: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('.van-dialog button')]
    buttons.find(({ textContent }) => textContent === name)!.click()
    await vi.waitFor(() => expect(dialog()).toContain('缺纸！'))
  }
  const asked = showAsk('是否删除？')
  void showAlert('缺纸！')
  await vi.waitFor(() => expect(dialog()).toContain('是否删除？'))
  await answer('确认')
  expect(await asked).toBe(true)
})
