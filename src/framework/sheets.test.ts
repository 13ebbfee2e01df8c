import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { closeTopSheet } from './sheets'

const beside = vi.fn()
const no = vi.fn()

/** A popup as the widget kit draws it: what lies beside it comes before. */
function show(level: number, classes = '', content = '') {
  const [overlay, popup] = [0, 1].map(() => document.createElement('div'))
  overlay.onclick = () => beside(level)
  popup.className = `van-popup ${classes}`
  popup.style.zIndex = String(level)
  popup.innerHTML = content
  document.body.append(overlay, popup)
  return popup
}

beforeEach(() => void vi.clearAllMocks())
afterEach(() => document.body.replaceChildren())

test('of several sheets the topmost is left, wherever it stands in the document', () => {
  show(2003)
  show(2001)
  expect(closeTopSheet()).toBe(true)
  expect(beside.mock.calls).toEqual([[2003]])
})

test('a dialog is declined, one that only tells something is read', () => {
  const buttons =
    '<button class="van-dialog__cancel">取消</button><button class="van-dialog__confirm">'
  const question = show(2005, 'van-dialog', buttons)
  question.querySelector('button')!.onclick = no
  closeTopSheet()
  expect(no).toHaveBeenCalledOnce()
  expect(beside).not.toHaveBeenCalled()

  const told = show(2006, 'van-dialog', '<button class="van-dialog__confirm">确认</button>')
  const read = vi.fn()
  told.querySelector('button')!.onclick = read
  closeTopSheet()
  expect(read).toHaveBeenCalledOnce()
})

test('a toast is no sheet, nor is one that is going or has gone', () => {
  show(2007, 'van-toast')
  show(2007, 'van-dialog van-dialog-bounce-leave-active', '<button class="van-dialog__cancel">')
  vi.spyOn(show(2008), 'getClientRects').mockReturnValue([] as never)
  expect(closeTopSheet()).toBe(false)
})
