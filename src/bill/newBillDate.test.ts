/*
 * Checks how an unsent new sale gets its date and number when a day passes while it is open. Each
 * test loads a sale, sets the mocked `getBillEdit` reply, runs an update, then compares the
 * fields. The reply must be set before the update, which requests it at once.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { getBillEdit } from '@/server'
import { appendGridWare } from './rows/edit'
import { cola, loaded } from './testBill'
import { updateDateOfEmptyBill, updateDateIfDayChanged } from './newBillDate'
import { SaleBillWorker } from './workers/trade'

vi.mock('@/server', () => ({ getBillEdit: vi.fn() }))

const DAY = 86400
/**
 * `now` serves as both bill date and server time, and without a bill id the reply counts as a new
 * bill.
 */
const answer = (now: number, number: string) =>
  vi.mocked(getBillEdit).mockResolvedValue({
    bill: { billstate: 1, number, createtime: now, detail: [] },
    plug: { now },
  } as never)

const unanswered = () => vi.mocked(getBillEdit).mockReturnValue(new Promise(() => {}))
/** The phone sleeps for a day: its date changes, but no timer runs. */
const night = () => vi.setSystemTime(Date.now() + DAY * 1000)

// Undoes the clock change by `night`, which would otherwise carry over into later tests.
afterEach(() => void vi.useRealTimers())

test.each<[string, () => unknown, () => unknown, object]>([
  ['today', () => {}, () => answer(1e9 + 60, 'N2'), { days: 0, number: 'N1' }],
  ['the next day, before the server responds', night, unanswered, { days: 1, number: 'N1' }],
  [
    'the date of the server, even if the date of the phone was changed',
    night,
    () => answer(1e9 + 60, 'N2'),
    { days: 0, number: 'N2' },
  ],
])('the first row sets the date of a new sale: %s', async (_, wait, reply, expected) => {
  const bill = loaded(SaleBillWorker, 15004)
  wait()
  reply()
  // Not awaited, because with `unanswered` this promise never settles. The timeout below lets an
  // answered request finish first.
  void updateDateIfDayChanged(bill)
  await new Promise((resolve) => setTimeout(resolve))
  const { createtime, number } = bill.controls
  // Rounding hides seconds: 60 / 86400 gives 0 days.
  const days = Math.round((createtime.stamp - 1e9) / DAY)
  expect({ days, number: number.text }).toEqual(expected)
})

test.each<[string, (bill: SaleBillWorker) => unknown, object]>([
  [
    'gets the current date',
    () => {},
    { createtime: 1e9 + 2 * DAY, number: 'N3', now: 1e9 + 2 * DAY },
  ],
  [
    'keeps a date that the user has chosen',
    ({ controls }) => (controls.createtime.stamp = 5e8),
    { createtime: 5e8, number: 'N3', now: 1e9 + 2 * DAY },
  ],
  [
    'keeps the date on which its rows were added',
    (bill) => appendGridWare(bill, { ware: cola, quantity: 1 }),
    { createtime: 1e9 + DAY, number: 'N2', now: 1e9 + DAY },
  ],
])('a new sale that stays open for two nights %s', async (_, act, expected) => {
  Object.assign(lxapp, { promote: undefined })
  const bill = loaded(SaleBillWorker, 15004)
  answer(1e9 + DAY, 'N2')
  await updateDateOfEmptyBill(bill)
  // The chosen 5e8 differs from the loaded 1e9 + DAY, so the second update replaces only the
  // number. An added row makes that update return early, leaving N2.
  await act(bill)
  answer(1e9 + 2 * DAY, 'N3')
  await updateDateOfEmptyBill(bill)
  const { createtime, number } = bill.controls
  const told = { createtime: createtime.stamp, number: number.text, now: bill.data.plug!.now }
  expect(told).toEqual(expected)
})
