/*
 * Checks which order rows may be shipped and what happens when a shipment succeeds, loses its
 * response or meets an order that was changed elsewhere. The table test compares the fault or the
 * resulting quantities without sending anything. The other tests run the shipment with stubbed
 * server calls and judge it by the recorded calls, the toasts and the result with which the form
 * closes. The shared `lxapp` decides whether the carrier is asked for and who counts as the
 * current user.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { showConfirmDialog, showToast } from 'vant'
import { Event } from '@/core/event'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { rememberChangeCount, Form } from '@/framework'
import { getBillEdit, plqCenterOrderSend } from '@/server'
import type { OrderRow } from './orderProgress'
import { loadData } from './open'
import { btnCheckedClick } from './orderCommands'
import { createGoodsRow } from './rows/row'
import { createShipmentRows, findShipmentFault, shipOrder } from './shipping'
import { cola } from './testBill'
import { PlqOrderBillWorker } from './workers/orders'

// With `spy`, the real functions stay in place and are only recorded, so a test has to stub each
// server call that it reaches.
vi.mock('@/server', { spy: true })
// The rejected promise stands for a user who declines the confirmation.
vi.mock('vant', () => ({
  showToast: vi.fn(),
  closeToast: vi.fn(),
  showConfirmDialog: vi.fn(() => Promise.reject(new Error())),
  closeDialog: vi.fn(),
}))

beforeEach(() => {
  // Clears recorded calls but keeps implementations, so the confirmation is still declined in the
  // next test.
  vi.clearAllMocks()
  vi.useFakeTimers()
  lxapp.system = {}
  // Without a result from the carrier page, `shipOrder` stops before it sends.
  lxapp.openPage = vi.fn(async () => undefined)
  lxapp.event ??= new Event()
})

/** 5 pieces are ordered and 2 of them shipped. The other 3 are shipped from store 31 now. */
const row = (more: Partial<OrderRow> = {}): OrderRow => ({
  ...createGoodsRow({ id: 7, ware: cola, quantity: 5, stock_out_id: 31 }),
  toquantity: 2,
  leftquantity: 3,
  currentquantity: 3,
  ...more,
})
const milk = { ...cola, uselifeactive: 1 }

// `sent` is either the expected message or the quantities of the rows to ship. In the case with
// tenths, 0.2 + 0.1 gives 0.30000000000000004, which passes as 0.3 only because the sum is rounded
// before the comparison.
test.each<[what: string, rows: OrderRow[], sent: string | number[], state?: number, later?: 1]>([
  ['all that is left', [row()], [3]],
  ['a part of what is left', [row({ currentquantity: 0.5 })], [0.5]],
  ['more than is left', [row({ currentquantity: 4 })], '出库数量大于未出库数量！'],
  [
    'tenths that add up to a little more in binary numbers',
    [row({ quantity: 0.3, toquantity: 0.1, currentquantity: 0.2 })],
    [0.2],
  ],
  ['an order without open rows', [], '没有未发货商品！'],
  ['no quantity in any row', [row({ currentquantity: 0 })], '请选择出库商品！'],
  ['a row without a store', [row({ stock_out_id: 0 })], '请选择仓库！'],
  [
    'rows that are not shipped need neither store nor batch',
    [row({ currentquantity: 0, stock_out_id: 0, ware: milk }), row()],
    [3],
  ],
  ['goods with batches, but none chosen', [row({ ware: milk })], '请选择批次！'],
  ['goods of a batch', [row({ ware: milk, batch_id: 'B1' })], [3]],
  [
    'the first row with a fault counts',
    [row({ stock_out_id: 0 }), row({ currentquantity: 9 })],
    '请选择仓库！',
  ],
  [
    'a quantity that is too large is reported before a missing store',
    [row({ stock_out_id: 0, currentquantity: 9 })],
    '出库数量大于未出库数量！',
  ],
  ['an order that is no longer open', [], '单据状态错误！', 6],
  ['a packed order', [row()], [3], 5],
  ['a packed order if goods are sent in a later step', [row()], '单据状态错误！', 5, 1],
])('%s', (_, rows, sent, state = 4, later) => {
  lxapp.system = { dhd_out_stock: later }
  const quantities = createShipmentRows(rows).map(({ quantity }) => quantity)
  expect(findShipmentFault(state, rows) ?? quantities).toEqual(sent)
})

/**
 * Delivery 1 existed when the order was loaded, so a retry must not take it for the lost shipment.
 */
const order = { id: 9, billtype: 10001, billstate: 4, number: 'DH1', out: [{ id: 1 }] }
const ship = (form: Form, shown: object = order) => shipOrder(form, shown as never, [row()])
const told = () =>
  vi.mocked(showToast).mock.calls.map(([toast]) => (toast as { message: string }).message)

test('a shipment is sent with its carrier, and not at all if the user closes that question', async () => {
  const form = new Form()
  await ship(form)
  expect(plqCenterOrderSend).not.toHaveBeenCalled()

  vi.mocked(plqCenterOrderSend).mockResolvedValue(77)
  const data = { express_id: 51, express_no: 'SF1' }
  vi.mocked(lxapp.openPage).mockResolvedValueOnce({ success: true, data })
  // Not awaited yet, because the fake timers have to be run while the shipment is pending.
  const first = ship(form)
  await vi.runAllTimersAsync()
  await first
  expect(plqCenterOrderSend).toHaveBeenCalledExactlyOnceWith(
    9,
    [expect.objectContaining({ detail_id: 7, stock_id: 31, quantity: 3 })],
    51,
    'SF1',
  )
  expect(told()).toContain('操作成功！')
  expect(await form.closed).toEqual({ success: true })
})

/** The delivery that results from shipping the row above. */
const shipped = (more: object = {}, creator_id = 5) => {
  const sent = { order_detail_id: 7, stock_out_id: 31, batch_id: '', quantity: 3, ...more }
  return { id: 2, creator_id, detail: [sent] }
}
// `then` tells what the retry does: 'done' finds the delivery and sends nothing, 'sent' sends
// again, 'asked' leaves the decision to the user.
test.each([
  ['a delivery with exactly these rows', [shipped()], 'done'],
  ['a delivery by another user', [shipped({}, 6)], 'sent'],
  ['a delivery with other rows', [shipped({ quantity: 2 })], 'asked'],
  ['none', [], 'sent'],
])('retrying an unconfirmed shipment when the order now has %s', async (_, out, then) => {
  // The separate send step skips the carrier question. Operator 5 is the default creator in
  // `shipped`, so a delivery by user 6 is not taken for the own one.
  Object.assign(lxapp, { system: { dhd_out_stock: 1 }, operator: { id: 5 } })
  const form = new Form()
  const shown = rememberChangeCount()({ ...order })
  vi.mocked(plqCenterOrderSend).mockRejectedValueOnce(new NoAnswer('服务器繁忙，请稍后重试！'))
  await ship(form, shown)
  expect(told()).not.toContain('操作成功！')

  vi.mocked(getBillEdit).mockResolvedValue({
    bill: { ...order, out: [{ id: 1 }, ...out] },
  } as never)
  const second = ship(form, shown)
  await vi.runAllTimersAsync()
  await second
  // The unconfirmed first attempt counts too, so 2 means that the retry really sent.
  expect(plqCenterOrderSend).toHaveBeenCalledTimes(then === 'sent' ? 2 : 1)
  expect(showConfirmDialog).toHaveBeenCalledTimes(then === 'asked' ? 1 : 0)
  // If the user chooses not to send the shipment again, its outcome is unknown, so no success is shown.
  expect(told().includes('操作成功！')).toBe(then !== 'asked')
  expect(await form.closed).toEqual({ success: true })
})

// `shipOrder` requests the reload before it sends, so even a lost response leaves the result set.
test('closing the page after an unconfirmed shipment reloads the order', async () => {
  lxapp.system = { dhd_out_stock: 1 }
  const form = new Form()
  vi.mocked(plqCenterOrderSend).mockRejectedValueOnce(new NoAnswer(''))
  await ship(form)
  form.leave()
  expect(await form.closed).toEqual({ success: true })
})

test('if goods were shipped after the order was loaded, they are not shipped again and the order is reloaded', async () => {
  Object.assign(lxapp, { system: { dhd_out_stock: 1 }, operator: { id: 6 } })
  vi.mocked(plqCenterOrderSend).mockResolvedValue(78)
  vi.mocked(getBillEdit).mockResolvedValue({ bill: { ...order, checked: [] }, plug: {} } as never)
  const shown = new PlqOrderBillWorker(new Form(), { billtype: order.billtype, billid: order.id })
  // The order must be loaded before the other form ships it, otherwise its data would not be
  // outdated.
  await loadData(shown)
  shown.checked = [row()]
  const elsewhere = ship(new Form())
  await vi.runAllTimersAsync()
  await elsewhere
  // From here on, only the reload caused by the click is counted.
  vi.mocked(getBillEdit).mockClear()

  await btnCheckedClick(shown)
  // The single call is the shipment from the other form.
  expect(plqCenterOrderSend).toHaveBeenCalledOnce()
  expect(getBillEdit).toHaveBeenCalledOnce()
  expect(told()).toContain('数据已更新，请核对后重新提交！')
})
