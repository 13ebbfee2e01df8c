/*
 * Checks the amounts of an order and the preparation of its goods for shipping. A loaded order
 * yields totals, which are compared with the printed and the sent figures. The other tests call
 * `createOrderRow` and `toDeliveryEntry` directly with server-style records.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { KVS_BASICTYPE_STOCK, PLQ_ORDER_BILLTYPE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { BillRecord, OpenOrderRow } from '@/server/contract'
import { toDeliveryEntry, createOrderRow } from './orderProgress'
import { packageData } from './packet'
import { packagePrint } from './printRecord'
import { cola, loaded } from './testBill'
import { PlqOrderBillWorker } from './workers/orders'

beforeEach(() => {
  // Only store 32 has a name here, so store 33 falls back to the name saved in the row.
  const getData = vi.fn(async (id: number) => (id === 32 ? { id, name: '门店仓' } : {}))
  Object.assign(lxapp, { cache: { [KVS_BASICTYPE_STOCK]: { getData } }, system: {} })
})

const order = (record: object) => loaded(PlqOrderBillWorker, PLQ_ORDER_BILLTYPE, record)
/**
 * `initRows` keeps a row only if its `orientation` equals that of the grid, so another value would
 * drop these goods from the totals.
 */
const goods = {
  id: 7,
  orientation: 1002,
  ware_id: 1,
  ware: cola,
  quantity: 10,
  price: 10,
  discountsumto: 100,
}

test.each([2, 4])(
  'in state %i an order costs goods and freight, minus discount and payments',
  (billstate) => {
    const sums = { prefersumto: 10, expresssumto: 8, paysumto: 30, detail: [goods] }
    const bill = order({ id: 1, billstate, ...sums })
    // 100 for goods + 8 freight - 10 discount = 98, and 98 - 30 paid leaves 68.
    expect(bill.totals).toMatchObject({ billsumto: 98, paysumto: 30, balancesumto: 68 })
    expect(packagePrint(bill, true)).toMatchObject({ 已付金额: 30, 未付金额: 68 })
    // Payments by other bills are not sent with the order.
    expect(packageData(bill, 4)).toMatchObject({ billsumto: 98, paysumto: 0, balancesumto: 98 })
  },
)

test.each([
  ['the store of the ware', { stock_id: 32 }, 3, [32, '门店仓']],
  ['a store that no longer exists', { stock_id: 33 }, 3, [33, '旧仓']],
  ["the company's store for orders", { stock_id: 0 }, 3, [3, '主仓库']],
  ['none', { stock_id: 0 }, 0, [0, '']],
])('a row is shipped from %s', async (_, ware, order_default_stock, store) => {
  lxapp.system = { order_default_stock, order_default_stock_name: '主仓库' }
  // With store id 0, `createOrderRow` blanks the name, even though the default name is still set.
  const row = { ...goods, ware: { ...cola, ...ware }, stock_out_name: ware.stock_id ? '旧仓' : '' }
  // The batch and place are filled in to show that they are cleared, while the 6 units left become
  // the quantity to ship now.
  const open = { ...row, toquantity: 4, leftquantity: 6, batch_id: 'B1', position_out_id: 8 }
  expect(await createOrderRow(open as unknown as OpenOrderRow)).toMatchObject({
    stock_out_id: store[0],
    stock_out_name: store[1],
    position_out_id: 0,
    batch_id: '',
    currentquantity: 6,
  })
})

// A received delivery still has a step name, so `showover` alone tells that it is closed. An
// approved one is open but has no named step.
test.each([
  ['packed', 5, '待发货', '发货', true],
  ['sent', 6, '待收货', '收货', true],
  ['received', 1002, '已完成', '收货', false],
  ['cancelled', 1001, '已取消', undefined, false],
  ['approved', 4, '待出库', undefined, true],
])('next step of a %s delivery', (_, billstate, billstatename, actionname, showover) => {
  const delivery = { billstate, createtime: 0, detail: [{ quantity: 1 }, { quantity: 2.5 }] }
  const told = { billstatename, actionname, showover, warequantity: 3.5 }
  expect(toDeliveryEntry(delivery as BillRecord)).toMatchObject(told)
})
