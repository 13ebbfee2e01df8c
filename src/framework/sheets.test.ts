/*
 * Checks which element `closeTopSheet` clicks, using imitations of Vant's popups. `show` puts an
 * overlay directly before each popup, because the overlay is found as the sheet's previous
 * sibling. Clicks only call mocks and remove nothing, so a sheet stays open until the test ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { closeTopSheet } from './sheets'

const beside = vi.fn()
const no = vi.fn()

/** A popup as Vant renders it, behind its overlay in the document. */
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
// A sheet left behind, e.g. the dialog at level 2006, would make the last test find something to
// close.
afterEach(() => document.body.replaceChildren())

test('the topmost of several sheets is closed, whatever their order in the document', () => {
  show(2003)
  show(2001)
  expect(closeTopSheet()).toBe(true)
  // The sheet at 2001 comes later in the document, but 2003 has the higher z-index.
  expect(beside.mock.calls).toEqual([[2003]])
})

test('a question is cancelled, and a dialog with a single button is confirmed', () => {
  const buttons =
    '<button class="van-dialog__cancel">取消</button><button class="van-dialog__confirm">'
  const question = show(2005, 'van-dialog', buttons)
  question.querySelector('button')!.onclick = no
  closeTopSheet()
  expect(no).toHaveBeenCalledOnce()
  expect(beside).not.toHaveBeenCalled()

  // The question is still there, so this dialog needs a higher level to be the topmost.
  const told = show(2006, 'van-dialog', '<button class="van-dialog__confirm">确认</button>')
  const read = vi.fn()
  told.querySelector('button')!.onclick = read
  closeTopSheet()
  expect(read).toHaveBeenCalledOnce()
})

test('toasts and sheets that are closing or hidden are ignored', () => {
  show(2007, 'van-toast')
  show(2007, 'van-dialog van-dialog-bounce-leave-active', '<button class="van-dialog__cancel">')
  // A sheet without client rectangles counts as hidden.
  vi.spyOn(show(2008), 'getClientRects').mockReturnValue([] as never)
  expect(closeTopSheet()).toBe(false)
})
