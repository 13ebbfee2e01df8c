import { nextTick } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { showAlert, showAsk, showError, showTip } from './dialogs'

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

test('a message that comes late leaves the question on screen alone, and is told after it', async () => {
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
