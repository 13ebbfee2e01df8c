// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import * as c from '@/core/constants'
import type { CustomerBill } from '@/server/contract'
import { NEWCOMER, REGULAR, STAFF, testShop } from './testShop'

/**
 * The tests cancel, approve and send bills, so each one gets its own shop from `beforeEach`.
 * `found` picks a bill by its state and would find other bills, or none, after an earlier test.
 */
let shop: ReturnType<typeof testShop>
beforeEach(() => (shop = testShop()))

const ORDER = c.PLQ_ORDER_BILLTYPE
const BACK = c.PLQ_BACK_BILLTYPE

/**
 * Searches the first 30 rows at the time of the call. The `!` hides a miss, which then shows up as
 * an error when the `id` is read.
 */
const found = (source: 'orderlist' | 'backlist', state: number) =>
  shop
    .loadSource(source, { pagesize: 30 }, REGULAR)
    .list.detail.find(({ billstate }) => billstate === state)!
/**
 * Loads the bill again by type and id, so what is checked after a `send` is the stored bill and
 * not the old list row.
 */
const view = ({ id, billtype }: { id: number; billtype: number }): CustomerBill =>
  shop.loadSource('bill', { billtype, billid: id }, REGULAR)

test('customers can list their own orders and find them by time and number', () => {
  const all = shop.loadSource('orderlist', { pagesize: 30 }, REGULAR).list.detail
  const states = new Set(all.map(({ billstate }) => billstate))
  // `sort()` without a compare function sorts numbers as text, so 1001 comes before 2.
  expect([...states].sort()).toEqual([1001, 1002, 1003, 2, 4, 5, 6])
  const [first] = all
  const { createtime: startdate, number } = first
  // The start date includes the order made at that very time. Getting only this order back also
  // shows that the list begins with the newest one.
  expect(shop.loadSource('orderlist', { startdate }, REGULAR).list.detail).toEqual([first])
  expect(shop.loadSource('orderlist', { searchstr: number }, REGULAR).list.detail).toEqual([first])
  expect(shop.loadSource('orderlist', {}, NEWCOMER).list.detail).toEqual([])
  expect(shop.requestSource('bill', { billtype: ORDER, billid: first.id }, NEWCOMER).msg).toBe(
    '单据不存在！',
  )
  expect(shop.requestSource('bill', { billtype: ORDER, billid: first.id }).error_code).toBe(-901001)
})

test('a customer cannot cancel an order that is paid or approved', () => {
  const cancel = (id: number) =>
    shop.send('plqClientOrderCancel', { billtype: ORDER, billid: id, memo: '拍错了' }, REGULAR).msg
  const drafts = shop
    .loadSource('orderlist', { pagesize: 30 }, REGULAR)
    .list.detail.filter(({ billstate }) => billstate === c.BILL_STATE_DRAFT)
  // Both orders are drafts and differ in `paystate`, so the refusal of the second one is due to
  // its payment and not to its bill state.
  const [free, paid] = [1, 2].map((state) => drafts.find(({ paystate }) => paystate === state)!)
  expect(cancel(paid.id)).toContain('不能取消')
  expect(cancel(found('orderlist', c.BILL_STATE_CHECKED).id)).toContain('不能取消')
  expect(cancel(free.id)).toBe('')
  expect(view(free)).toMatchObject({
    billstate: c.BILL_STATE_CANCEL,
    log: [{ logname: '提交订单' }, { logname: '取消单据', memo: '拍错了' }],
  })
})

test('an order is finished when the customer confirms its delivery', () => {
  const order = found('orderlist', c.BILL_STATE_SENDED)
  // The customer confirms a delivery, not the order, so the id comes from `out`.
  const [{ id: billid }] = view(order).out
  // This comes before the real confirmation, while the delivery can still be confirmed, so that
  // the refusal is about the owner and not about the state.
  expect(shop.send('plqClientOutOver', { billid }, NEWCOMER).msg).toBe('单据不存在！')
  expect(shop.send('plqClientOutOver', { billid }, REGULAR).msg).toBe('')
  expect(view(order)).toMatchObject({ billstate: c.BILL_STATE_OVER, out: [{ billstate: 1002 }] })
  expect(shop.send('plqClientOutOver', { billid }, REGULAR).msg).toBe('单据状态错误！')
})

test('the history of an order shows what staff have done with it', () => {
  const order = found('orderlist', c.BILL_STATE_DRAFT)
  shop.send('kvsaChangeBillState', { id: order.id, billstate: c.BILL_STATE_CHECKED }, STAFF)
  shop.send('plqClientOrderLog', { billtype: ORDER, billid: order.id, memo: '请尽快发货' }, REGULAR)
  expect(view(order).log.slice(-2)).toMatchObject([
    { creator_name: '李建国', logname: '审核订单' },
    { creator_name: '林晓梅', logname: '留言', memo: '请尽快发货' },
  ])
})

test('a customer cannot return more than was delivered and not returned yet', () => {
  const order = found('orderlist', c.BILL_STATE_OVER)
  const [line] = view(order).detail
  // With 5 delivered, 1 returned and 1 in a return under way, 3 are left.
  const left = line.toquantity - line.backquantity - line.backingquantity
  // Each quantity becomes a row for the same order line, so `back()` sends no rows and `back(left,
  // left)` names the line twice.
  const back = (...quantities: number[]) => {
    const detail = quantities.map((quantity) => ({ order_detail_id: line.id, quantity }))
    return shop.send('plqClientSaveBack', { order_id: order.id, memo: '多买了', detail }, REGULAR)
      .msg
  }
  // Makes sure that returned goods matter here: with 0, the limit would be the same if they were
  // ignored.
  expect(line.backquantity).toBe(1)
  expect([back(), back(left + 1), back(left, left)]).toEqual([
    '请选择明细！',
    '退货数量大于可退数量！',
    '退货明细重复！',
  ])
  expect(back(left)).toBe('')
  expect(view(order).detail[0].backingquantity).toBe(line.backingquantity + left)
  expect(back(1)).toBe('退货数量大于可退数量！')

  const [newest] = shop.loadSource('backlist', {}, REGULAR).list.detail
  shop.send('plqClientOrderCancel', { billtype: BACK, billid: newest.id, memo: '不退了' }, REGULAR)
  // `line` was loaded before the return, so it still has the old quantity. Cancelling must release
  // exactly what the return had taken.
  expect(view(order).detail[0].backingquantity).toBe(line.backingquantity)
})

test('an approved return can be sent only once, and an unfinished order cannot be returned', () => {
  const approved = found('backlist', c.BILL_STATE_CHECKED)
  const send = () =>
    shop.send('plqClientOrderSend', { billtype: BACK, billid: approved.id }, REGULAR).msg
  // The calls run from left to right, so the second one meets the state that the first one has
  // set.
  expect([send(), send()]).toEqual(['', '单据状态错误！'])
  expect(view(approved).billstate).toBe(c.BILL_STATE_SENDED)

  const { id: order_id } = found('orderlist', c.BILL_STATE_SENDED)
  const detail = [{ order_detail_id: 1, quantity: 1 }]
  expect(shop.send('plqClientSaveBack', { order_id, memo: '', detail }, REGULAR).msg).toContain(
    '不能退货',
  )
})
