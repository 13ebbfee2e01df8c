/*
 * Lets a new sale live through changes of day and checks which values `followDay` replaces.
 * `loaded` creates the bill at second 1e9 with number N1, and `answer` sets what the server says
 * on a later day. Each test then compares the controls with the day they should belong to.
 */
import { expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { getBillEdit } from '@/server'
import { appendGridWare } from './rows/edit'
import { cola, loaded } from './testBill'
import { followDay } from './today'
import { SaleBillWorker } from './workers/trade'

// Replaces the whole module, so each test has to set the answer of `getBillEdit` before
// `followDay` asks for it.
vi.mock('@/server', () => ({ getBillEdit: vi.fn() }))

const DAY = 86400
const answer = (now: number, number: string) =>
  vi.mocked(getBillEdit).mockResolvedValue({
    bill: { billstate: 1, number, createtime: now, detail: [] },
    plug: { now },
  } as never)

test('a new sale has the date of today also where the server does not answer', async () => {
  Object.assign(lxapp, { promote: undefined })
  const bill = loaded(SaleBillWorker, 15004)
  vi.mocked(getBillEdit).mockRejectedValue(new Error('x'))
  // `Date.now` counts milliseconds while the stamps of a bill count seconds, hence the factor
  // 1000.
  vi.spyOn(Date, 'now').mockReturnValue((1e9 + DAY) * 1000)
  await followDay(bill)
  // The number stays N1, because without an answer `followDay` copies the old bill and changes
  // just the time.
  expect(bill.controls).toMatchObject({ createtime: { stamp: 1e9 + DAY }, number: { text: 'N1' } })
})

// The action runs between the two nights. A stamp of 5e8 no longer equals the one in `data.bill`,
// so the date stays while the number moves on to N3. A row makes the second call return early, so
// everything keeps the values of the first night, even `now`.
test.each<[string, (bill: SaleBillWorker) => unknown, object]>([
  ['is of today', () => {}, { createtime: 1e9 + 2 * DAY, number: 'N3', now: 1e9 + 2 * DAY }],
  [
    'keeps a date that was chosen',
    ({ controls }) => (controls.createtime.stamp = 5e8),
    { createtime: 5e8, number: 'N3', now: 1e9 + 2 * DAY },
  ],
  [
    'is of the day on which it has got its rows',
    (bill) => appendGridWare(bill, { ware: cola, quantity: 1 }),
    { createtime: 1e9 + DAY, number: 'N2', now: 1e9 + DAY },
  ],
])('a new sale that stays open for two nights %s', async (_, act, expected) => {
  Object.assign(lxapp, { promote: undefined })
  const bill = loaded(SaleBillWorker, 15004)
  answer(1e9 + DAY, 'N2')
  await followDay(bill)
  await act(bill)
  answer(1e9 + 2 * DAY, 'N3')
  await followDay(bill)
  const { createtime, number } = bill.controls
  const told = { createtime: createtime.stamp, number: number.text, now: bill.data.plug!.now }
  expect(told).toEqual(expected)
})
