// @vitest-environment node
import { beforeAll, expect, test } from 'vitest'
import * as c from '@/core/constants'
import type { BillEdit, OrderSendDetail, WareDetail } from '@/server/contract'
import { handle } from './handle'
import { draw, partnerBalances, quantityAt, startOfToday, type Bill } from './ledger'
import { staff } from './seed/staff'
import type { Company, World } from './world'
import { createWorld } from './worlds'

/**
 * World and company are made once for the whole file, so orders, deliveries and debts pile up from
 * test to test. Checks of debt and stock therefore compare with a value read earlier in the same
 * test.
 */
let world: World
let company: Company
const tokens: Record<string, string> = {}

/**
 * A refusal arrives as `msg` in the parsed reply, so tests can compare its text. The token is
 * looked up at call time, after `beforeAll` has filled `tokens`.
 */
const send = (method: string, data: unknown, who = '13900139000') =>
  JSON.parse(handle(world, { method, data, token: tokens[who] }).body)

beforeAll(() => {
  world = createWorld()
  company = world.companies[0]
  for (const name of ['13900139000', '13700137000']) {
    const body = { method: 'login', name: `${name}@7`, password: '123456', app_id: 23 }
    tokens[name] = JSON.parse(handle(world, body).body).result.token
  }
})

/** Saves an order of 10 pieces with freight of 5, like the client. */
function order(billstate: number, price = 3) {
  // `ship` sends an empty batch and a production date of 0, which suits a ware without `useprop`
  // and `uselifeactive`.
  const ware = company.records[c.KVS_BASICTYPE_WARE].find(
    ({ useprop, uselifeactive }) => !useprop && !uselifeactive,
  )!
  const client_id = company.records[c.KVS_BASICTYPE_CLIENT][0].id
  const goods = [{ ware, quantity: 10, price }]
  const sketch = { billtype: c.PLQ_ORDER_BILLTYPE, createtime: startOfToday(), creator: staff.li }
  // The id function can return 0 because the bill is sent with `billid` 0 and the reply to saving
  // holds the id that is used from then on.
  const bill = draw(company, { ...sketch, client_id, goods }, () => 0)
  // Freight is added by hand to the total that `draw` returns: 10 × 3 + 5 = 35 at the default
  // price.
  const sumto = bill.billsumto + 5
  const sums = { expresssumto: 5, billsumto: sumto, balancesumto: sumto }
  const empty = { billid: 0, card_id: 0, save: [], cash_coupon: [], prefer_coupon: [] }
  const billid = send('kvsaSaveBill', { ...bill, ...sums, ...empty, billstate }).result as number
  const read = () =>
    (send('getBillEdit', { billtype: c.PLQ_ORDER_BILLTYPE, billid }).result as BillEdit).bill
  // A delivery refers to the order's row by its saved id, so the order has to be stored and read
  // back before `ship` can be built.
  const [row] = read().detail as WareDetail[]
  // `store` is an index into the company's stock list. `more` is spread last so that a test can
  // override a field, such as `stock_id` with 0.
  const ship = (quantity: number, store = 0, more: Partial<OrderSendDetail> = {}, who?: string) => {
    const stock_id = company.records[c.KVS_BASICTYPE_STOCK][store].id
    const place = { stock_id, position_id: 0, batch_id: '', blocknumber: '', productdate: 0 }
    const detail = [{ detail_id: row.id, ...place, quantity, ...more }]
    return send('plqCenterOrderSend', { billid, detail, express_id: 0, express_no: '' }, who)
  }
  return { billid, client_id, ware_id: ware.id, read, ship }
}

const CHECKED = c.BILL_STATE_CHECKED

test('an approved order becomes a debt, and it is finished with its last delivery', () => {
  const draft = order(c.BILL_STATE_DRAFT)
  expect(draft.read()).toMatchObject({ billstate: 2, checked: [], paystate: 1 })
  // `order` picks the first client each time, so this also covers the approved order below. A
  // client without an entry counts as owing 0.
  const owes = () => {
    const { receivesumto = 0, prereceivesumto = 0 } =
      partnerBalances(company).get(draft.client_id) ?? {}
    return receivesumto - prereceivesumto
  }
  const before = owes()
  const { ship, read, ware_id } = order(CHECKED)
  expect(owes() - before).toBeCloseTo(35)

  const held = () =>
    [0, 1].map((store) =>
      quantityAt(company, { ware_id, stock_id: company.records[c.KVS_BASICTYPE_STOCK][store].id }),
    )
  const [main, shop] = held()
  const first = ship(4).result as number
  // Of 10 pieces, 4 are shipped and 6 are left, so the row stays in `checked`.
  expect(read()).toMatchObject({ billstate: 4, checked: [{ toquantity: 4, leftquantity: 6 }] })
  const second = ship(6, 1).result as number
  expect(held()).toEqual([main - 4, shop - 6])
  // With 4 + 6 = 10 shipped, nothing is left in `checked`, but the order is not finished until
  // both deliveries are.
  expect(read()).toMatchObject({ billstate: 6, checked: [], out: [{ id: first }, { id: second }] })

  send('plqCenterOutOver', { billid: first })
  expect(read().billstate).toBe(6)
  send('plqCenterOutOver', { billid: second })
  expect(read().billstate).toBe(1002)
  // The debt is still 35: finishing the deliveries must not charge the client a second time.
  expect(owes() - before).toBeCloseTo(35)
})

test('the deliveries of an order add up to its total, in spite of rounding', () => {
  const { ship, read } = order(CHECKED, 3.333)
  // One piece at 3.333 rounds to 3.33, and ten of those make 33.30. The deliveries have to make up
  // the missing 0.03 to reach 33.33.
  for (let piece = 0; piece < 10; piece++) ship(1)
  const shipped = read().out!.reduce((sum, { waresumto }) => sum + waresumto, 0)
  expect(shipped).toBeCloseTo(33.33)
})

test('with the setting for packing first, a shipped order waits until it is marked as sent', () => {
  company.system.dhd_out_stock = 1
  const { ship, read } = order(CHECKED)
  const billid = ship(10).result as number
  // Without the setting, a fully shipped order goes straight to state 6, as in the first test.
  expect(read().billstate).toBe(5)
  send('plqCenterOutSend', { billid })
  expect(read().billstate).toBe(6)
  expect(send('plqCenterOutSend', { billid }).msg).toBe('单据状态错误！')
  // The company is shared, so the setting must be off again for the tests that follow.
  company.system.dhd_out_stock = 0
})

// Each case is a function because the table is built before `beforeAll` has created the world.
test.each<[what: string, refused: () => { msg: string }, msg: string]>([
  ['shipping a draft', () => order(2).ship(1), '单据状态错误！'],
  ['shipping more than was ordered', () => order(CHECKED).ship(11), '出库数量大于未出库数量！'],
  [
    'shipping more than is left',
    () => {
      const { ship } = order(CHECKED)
      ship(6)
      // After 6 of 10 only 4 are left, so 5 is refused although it is less than the ordered
      // quantity.
      return ship(5)
    },
    '出库数量大于未出库数量！',
  ],
  ['shipping a negative quantity', () => order(CHECKED).ship(-1), '出库数量大于未出库数量！'],
  ['shipping without a store', () => order(CHECKED).ship(1, 0, { stock_id: 0 }), '请选择仓库！'],
  [
    'a staff member without the right',
    () => order(CHECKED).ship(1, 0, {}, '13700137000'),
    '您没有使用此功能的权限！',
  ],
  [
    'reversing an order that has a delivery',
    () => {
      const { ship, billid } = order(CHECKED)
      ship(1)
      return send('kvsaChangeBillState', { id: billid, billstate: 2 })
    },
    '单据状态错误！',
  ],
])('refused: %s', (_, refused, msg) => {
  expect(refused().msg).toBe(msg)
})

test('a payment for an order counts only after it is posted', () => {
  const { billid, client_id, read } = order(CHECKED)
  const cash = company.records[c.KVS_BASICTYPE_ACCOUNT].find(
    ({ accounttype }) => accounttype === c.ACCOUNT_TYPE_CASH,
  )!
  // The payment is put into the company's bills directly, so it needs a real id from
  // `world.nextId`, which `kvsaChangeBillState` uses to find it.
  const payment: Bill = draw(
    company,
    {
      billtype: c.KVS_BILLTYPE_GATHER,
      createtime: startOfToday(),
      creator: staff.li,
      client_id,
      accounts: [[cash.id, 20]],
      settle: [{ settle_billtype: c.PLQ_ORDER_BILLTYPE, settle_bill_id: billid, sumto: 20 }],
    },
    () => world.nextId++,
  )
  company.bills.push(payment)
  // The draft is already listed under `gather`, yet it does not reduce what is due.
  expect(read()).toMatchObject({ paysumto: 0, paystate: 1, gather: [{ billstate: 2, sumto: 20 }] })
  send('kvsaChangeBillState', { id: payment.id, billstate: c.BILL_STATE_OVER })
  // 35 − 20 = 15 remains, so the order is partly paid.
  expect(read()).toMatchObject({ paysumto: 20, balancesumto: 15, paystate: 2 })
})
