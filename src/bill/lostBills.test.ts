/*
 * Checks what a user is told about sales whose save got no response, and when another sale to the
 * same customer may be sent. Each test saves a sale through the real button handlers while the
 * server calls are replaced by prepared answers, then starts a new bill and compares the messages
 * passed to `lxapp.showError`. The notes kept in `localStorage` link the two steps. Time is faked,
 * so waiting code only continues when `seconds` moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setCookie } from '@/core/comDriver'
import { formatStamp } from '@/core/filters'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { Form } from '@/framework'
import { getBillEdit, getBillList, kvsaSaveBill } from '@/server'
import { btnDraftClick, btnOverClick } from './commands'
import { showUnconfirmedBills } from './lostBills'
import { appendGridWare } from './rows/edit'
import { choose, cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

vi.mock('@/server', { spy: true })
vi.mock('vant', () => ({ showToast: vi.fn(), closeToast: vi.fn() }))

const lost = new NoAnswer('网络连接失败')
/**
 * Also runs pending promise callbacks, so `seconds(0)` lets a click get as far as its save without
 * any time passing.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const told = () => vi.mocked(lxapp.showError).mock.calls.map(([words]) => words)
const saved = (number: string) => `销售单${number}上次提交已成功，请勿重复录入！`

/**
 * `creator_id` equals the operator id set in `beforeEach`, and 1002 is the state that
 * `btnOverClick` sends.
 */
const sold = { billstate: 1002, creator_id: 5, createtime: formatStamp(1e9) }
/** These sales of the current user exist on the server. */
const has = (...numbers: string[]) =>
  vi.mocked(getBillList).mockResolvedValue({
    detail: numbers.map((number) => ({ ...sold, number })),
  } as never)

beforeEach(() => {
  localStorage.clear()
  // This empties the recorded calls but keeps the prepared answers, so `has()` below must set the
  // server's list back to empty.
  vi.clearAllMocks()
  vi.useFakeTimers()
  Object.assign(lxapp, { system: {}, operator: { id: 5 }, showError: vi.fn(async () => {}) })
  has()
})
afterEach(() => vi.useRealTimers())

async function sale(number: string, customer = 21) {
  const bill = loaded(SaleBillWorker, 15004, { number })
  choose(bill, 'customer', customer, '福来便利店')
  choose(bill, 'stock_out', 31, '主仓库')
  await appendGridWare(bill, { ware: cola, quantity: 2 })
  return bill
}

/** Posts a sale and returns its page. */
async function sell(number: string, customer?: number) {
  const bill = await sale(number, customer)
  // Not awaited, because in some tests the save never ends and the click would block the test.
  void btnOverClick(bill)
  await seconds(0)
  return bill.form as Form
}

const begin = () => showUnconfirmedBills({ billtype: 15004, form: new Form() })

test('a new bill reports each unconfirmed sale that exists on the server, once and only to its user', async () => {
  vi.mocked(kvsaSaveBill).mockRejectedValue(lost)
  // The index serves as customer id (N1 gets 0, N2 gets 1, N3 gets 2). With one shared customer,
  // `preventDuplicateBill` would hold back N2 while N1 is unconfirmed.
  for (const [customer, number] of ['N1', 'N2', 'N3'].entries())
    (await sell(number, customer)).leave()
  has('N1', 'N3')
  lxapp.operator = { id: 6 }
  await begin()
  expect(told()).toEqual([])

  lxapp.operator = { id: 5 }
  vi.mocked(getBillList).mockRejectedValueOnce(lost)
  for (let times = 0; times < 3; times++) await begin()
  expect(told()).toEqual([saved('N1'), saved('N3')])
  // One failed lookup plus one for each of the three sales. N2 is missing on the server and gives
  // no message, but is marked as told too, so later rounds do not ask for it again.
  expect(getBillList).toHaveBeenCalledTimes(4)
})

test('a single sent bill that was stored by an older client is also read', async () => {
  // The 5 in the key is the operator id. The value is a single object instead of a list.
  setCookie('_5bill_cache_15004_sent', {
    billtype: 15004,
    number: 'N1',
    createtime: 1e9,
    lines: [],
  })
  has('N1')
  await begin()
  expect(told()).toEqual([saved('N1')])
})

test('a sale that should have been posted but is only found as a draft is not reported as saved', async () => {
  vi.mocked(kvsaSaveBill).mockRejectedValue(lost)
  const bill = await sale('N1')
  await btnDraftClick(bill)
  const draft = { ...sold, id: 66, number: 'N1', billstate: 2 }
  vi.mocked(getBillList).mockResolvedValue({ detail: [draft] } as never)
  // Returns the content that the draft save has just sent, under id 66, so the draft on the server
  // matches the bill on the page. The next save must then update 66 instead of creating a second
  // bill.
  vi.mocked(getBillEdit).mockResolvedValue({
    bill: { ...vi.mocked(kvsaSaveBill).mock.lastCall![0], id: 66 },
  } as never)
  await btnOverClick(bill)
  expect(kvsaSaveBill).toHaveBeenLastCalledWith(
    expect.objectContaining({ billid: 66, billstate: 1002 }),
  )
  ;(bill.form as Form).leave()
  // The list still holds only the draft with state 2, although 1002 was sent last, so the outcome
  // is `unsure`.
  await begin()
  expect(told()).toEqual(['销售单N1上次提交可能已成功，请先查看！'])
})

test('a sale with the same number but another total is only reported as possibly saved', async () => {
  vi.mocked(kvsaSaveBill).mockRejectedValue(lost)
  ;(await sell('N1')).leave()
  const other = { ...sold, number: 'N1', billsumto: 7 }
  vi.mocked(getBillList).mockResolvedValue({ detail: [other] } as never)
  await begin()
  expect(told()).toEqual(['销售单N1上次提交可能已成功，请先查看！'])
})

test('a refused sale is not looked up later', async () => {
  // An ordinary error is a response: the sale was not saved. Only `NoAnswer` leaves the outcome
  // open.
  vi.mocked(kvsaSaveBill).mockRejectedValue(new Error('库存不足！'))
  ;(await sell('N1')).leave()
  vi.mocked(getBillList).mockClear()
  await begin()
  expect(getBillList).not.toHaveBeenCalled()
})

/** Responds to the save that is running. */
let answer: { done: (id: number) => void; fail: (error: Error) => void }

test.each<[string, then: () => unknown, string[]]>([
  ['its response arrives', () => answer.done(70), [saved('N1')]],
  ['it is found on the server', () => has('N1'), [saved('N1')]],
  ['it has failed, which its own page reports', () => answer.fail(lost), []],
  ['20 seconds have passed', () => {}, ['销售单N1上次提交尚未完成，请勿重复录入！']],
])('a new bill waits for a running save until %s', async (_, then, words) => {
  // The promise runs its callback at once, so `answer` is set before the save is requested.
  const saving = new Promise<number>((done, fail) => (answer = { done, fail }))
  vi.mocked(kvsaSaveBill).mockReturnValueOnce(saving)
  const page = await sell('N1')
  page.leave()
  const begun = begin()
  await seconds(10)
  expect(told()).toEqual([])
  expect(getBillList).not.toHaveBeenCalled()

  then()
  // Together with the first 10 seconds this reaches the 20 seconds of `LOOKUP_TIMEOUT`. It also
  // covers the pause of 1.5 seconds after `saved`.
  await seconds(10)
  await begun
  // A second new bill must not repeat the message.
  await begin()
  expect(told()).toEqual(words)
  expect(kvsaSaveBill).toHaveBeenCalledOnce()
})

test('a second sale to the same customer waits for the outcome of the first, and is then sent only after another tap', async () => {
  vi.mocked(kvsaSaveBill).mockReturnValueOnce(new Promise(() => {}))
  ;(await sell('N4')).leave()
  has('N4')
  const again = await sale('N5')
  const other = await sale('N6')
  choose(other, 'customer', 22, '惠民超市')
  for (const bill of [again, other]) {
    // Stands for opening the page. The click that follows finds this running call by its form and
    // waits for it.
    void showUnconfirmedBills(bill)
    void btnOverClick(bill)
  }
  await seconds(0)
  const numbers = () => vi.mocked(kvsaSaveBill).mock.calls.map(([{ number }]) => number)
  expect(numbers()).toEqual(['N4', 'N6'])
  await seconds(20)
  expect(told()).toContain(saved('N4'))
  // The message about N4 also stops the waiting click, so N5 needs another tap, by which time N4
  // no longer counts as unconfirmed.
  expect(numbers()).toEqual(['N4', 'N6'])

  void btnOverClick(again)
  await seconds(0)
  expect(numbers()).toEqual(['N4', 'N6', 'N5'])
})

test('a second sale to the same customer is not sent while the first cannot be looked up', async () => {
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(lost)
  ;(await sell('N7')).leave()
  const again = await sale('N8')
  // The first failure is used up by the opening below, the second by the first tap. `has` only
  // changes the answer that follows them, so the second tap finds N7, shows the message and still
  // stops. The third tap sends N8.
  vi.mocked(getBillList).mockRejectedValueOnce(lost).mockRejectedValueOnce(lost)
  await showUnconfirmedBills(again)
  has('N7')
  for (let taps = 0; taps < 2; taps++) await btnOverClick(again)
  expect(told()).toEqual([saved('N7')])
  expect(kvsaSaveBill).toHaveBeenCalledOnce()

  void btnOverClick(again)
  await seconds(0)
  expect(kvsaSaveBill).toHaveBeenCalledTimes(2)
})
