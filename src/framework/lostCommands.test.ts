/*
 * Drives `sendOnce` of a `Form` through pairs of tries: the first fails, the second has to decide
 * between looking, asking and sending. `send` is a mock whose calls are counted, `look` plays the
 * answer about the lost try, and the mocked `showConfirmDialog` plays the operator. A form
 * remembers the lost try between two calls, so both go through the same `form`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Event } from '@/core/event'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { showConfirmDialog } from 'vant'
import { Form } from './form'
import type { Trace } from './lostCommands'

vi.mock('@/server', () => ({ getPageData: vi.fn(), getWebPage: vi.fn() }))
vi.mock('vant', () => ({
  showToast: vi.fn(),
  closeToast: vi.fn(),
  showConfirmDialog: vi.fn(),
  closeDialog: vi.fn(),
}))

beforeEach(() => {
  vi.clearAllMocks()
  lxapp.event = new Event()
})

const lost = new NoAnswer('网络连接失败')
const refused = new Error('您没有使用此功能的权限！')
// `sends` and `questions` count both tries together. With `lost`, 'unsure' and a refusal to send
// again, the first try sends once, the second asks once, and the outcome is 'unsure' with 1 send.
test.each<[string, Error, Trace | Error, boolean, sends: number, questions: number, string]>([
  ['refused: sent again at once', refused, true, true, 2, 0, 'sent'],
  ['lost and not carried out: sent again', lost, false, true, 2, 0, 'sent'],
  ['lost but carried out: done', lost, true, true, 1, 0, 'found'],
  ['lost and perhaps carried out: sent again on demand', lost, 'unsure', true, 2, 1, 'sent'],
  ['lost and perhaps carried out: left at that', lost, 'unsure', false, 1, 1, 'unsure'],
  ['lost, and nobody may look: sent again on demand', lost, refused, true, 2, 1, 'sent'],
])('a command that was %s', async (_, failure, found, again, sends, questions, outcome) => {
  const form = new Form()
  const send = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue(undefined)
  vi.mocked(showConfirmDialog).mockImplementation(() =>
    again ? Promise.resolve('confirm') : Promise.reject('cancel'),
  )
  const look = async () => {
    if (found instanceof Error) throw found
    return found
  }
  await expect(form.sendOnce(send, look)).rejects.toBe(failure)
  // One of another kind has its own answers.
  await form.sendOnce(async () => {}, look, 'message')
  expect(await form.sendOnce(send, look)).toBe(outcome)
  // `send` gets true only in the rows where the operator was asked and agreed, so it can tell a
  // deliberate repeat.
  expect(send.mock.lastCall).toEqual([sends > 1 && questions > 0])
  expect(send).toHaveBeenCalledTimes(sends)
  expect(showConfirmDialog).toHaveBeenCalledTimes(questions)

  // What is sent from the same page next is another matter.
  await form.sendOnce(send, async () => true)
  // The lost try is settled by now. Were it still remembered, `look` answering true would end this
  // call without a send.
  expect(send).toHaveBeenCalledTimes(sends + 1)
  expect(showConfirmDialog).toHaveBeenCalledTimes(questions)
})

test('while nobody can say whether a lost command was carried out, it is not sent again', async () => {
  const form = new Form()
  const send = vi.fn().mockRejectedValue(lost)
  const look = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue(false)
  // The first try is sent and lost. In the second the look itself fails, so the count stays at 1;
  // in the third it answers false, and the command goes out again.
  for (const sends of [1, 1, 2]) {
    await expect(form.sendOnce(send, look)).rejects.toBe(lost)
    expect(send).toHaveBeenCalledTimes(sends)
  }
})

test('who leaves while a lost command is looked for hears of no success that is not certain', async () => {
  const form = new Form()
  const send = vi.fn().mockRejectedValue(lost)
  const look = async () => {
    // Leaving happens inside the look, so the form is open when the second try starts and closed
    // when its answer comes.
    form.isOpen = false
    return 'unsure' as const
  }
  await expect(form.sendOnce(send, look)).rejects.toBe(lost)
  await expect(form.sendOnce(send, look)).rejects.toBeInstanceOf(NoAnswer)
  expect(send).toHaveBeenCalledTimes(1)
})
