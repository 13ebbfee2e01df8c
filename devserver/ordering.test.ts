// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import * as c from '@/core/constants'
import type { ClientLinker } from '@/core/session'
import { matchesAddress, matchesRecord, orderRecordOf } from '@/data/orderRecord'
import { amountToPay } from '@/screens/ordering/create/order'
import type { Basic, ClientOrder, OrderSettle } from '@/server/contract'
import { NEWCOMER, REGULAR, STAFF, testShop } from './testShop'

/**
 * Replaced before each test, because the tests change prices, settings, coupons and bills in
 * place.
 */
let shop: ReturnType<typeof testShop>
beforeEach(() => (shop = testShop()))

/** One ware for sale of each sort: with quantity prices, with SKUs, and two plain ones. */
function goods() {
  // Discontinued wares are left out, so that a test does not depend on one that is not for sale.
  const wares = shop.company.records[c.KVS_BASICTYPE_WARE].filter(({ isstop }) => !isstop)
  const has = (pricetype: number) => (ware: Basic) =>
    (ware.price as { pricetype: number }[]).some((row) => row.pricetype === pricetype)
  const plain = wares.filter(({ useprop, unit }) => !useprop && !(unit as object[]).length)
  // Without quantity prices and customer prices, the tests can calculate with the plain
  // `orderprice`.
  const others = plain.filter(
    (ware) => !has(c.PRICE_TYPE_STEP)(ware) && !has(c.PRICE_TYPE_CLIENT)(ware),
  )
  return {
    steps: wares.find(has(c.PRICE_TYPE_STEP))!,
    skus: wares.find(({ useprop }) => useprop)!,
    plain: others[0],
    other: others[1],
  }
}

/**
 * `more` overrides fields of the cart line, such as the SKU, the unit or whether it is selected.
 */
type Line = [ware: Basic, quantity: number, more?: object]

/**
 * The price of 0.01 and the zero totals are deliberately not real amounts: the tests expect
 * settling to work out prices from the ware data, not from the stored cart.
 */
const cartOf = (lines: Line[]) => ({
  data: lines.map(([{ id }, quantity, more]) => ({
    ware: { id },
    props: [{ prop_value_id: '', unitno: 0, quantity, price: 0.01, selected: 1, ...more }],
  })),
  ...{ quantity: 0, sumto: 0, retailsumto: 0, time: 0, version: '1.01' },
})

const store = (lines: Line[], id = 'k1') =>
  shop.send('setCart', { id, cart: cartOf(lines) }, REGULAR)
const settle = () => shop.loadSource('ordersettle', {}, REGULAR)
/**
 * Reads the cart back through `checkUser`, as a client would, and reduces it to the ware ids in
 * their stored order.
 */
const carted = (cart_key = 'k1') => {
  const { cartdata } = shop.send('checkUser', { cart_key }, REGULAR).result
  return (cartdata!.data as { ware: { id: number } }[]).map(({ ware }) => ware.id)
}

/**
 * The id of an address that belongs to the regular customer.
 */
const HOME = 579_101

/** Sends an order like the order page. Unless `more` says otherwise, the customer picks up the goods. */
const order = ({ sumto, prefer_coupon }: OrderSettle, more: Partial<ClientOrder> = {}) => {
  const { expresssumto = 0 } = more
  // A coupon cannot push the total below 0: goods for 3 with a coupon of 5 cost 0, not -2.
  const total = Math.max(0, sumto + expresssumto - (prefer_coupon?.sumto ?? 0))
  // `more` is spread last, so a test can replace any field, including the calculated total.
  return shop.send(
    'plqClientSaveOrder',
    {
      linkerid: HOME,
      deliverymode: c.DELIVERY_GETSELF,
      ...{ todate: 0, taxrate: 0, taxsumto: total, memo: '' },
      sumto: total,
      expresssumto,
      prefer_coupon_id: prefer_coupon?.id ?? 0,
      ...more,
    },
    REGULAR,
  )
}

test('the selected lines of the stored cart become an order at current prices', () => {
  const { steps, plain, skus, other } = goods()
  const [sku] = skus.sku as { prop_value_id: string }[]
  // Three lines should be ordered. The fourth is not selected, and the fifth names a ware that
  // does not exist.
  store([
    [steps, 12],
    [plain, 3],
    [skus, 2, { prop_value_id: sku.prop_value_id }],
    [other, 1, { selected: 0 }],
    [{ id: 1, name: '?' }, 5],
  ])
  const found = settle()
  expect(found.data.map(({ ware }) => ware.id)).toEqual([steps.id, plain.id, skus.id])
  const step = found.data[0].props[0]
  // Twelve pieces should get the quantity price, which is the third entry of `pricedetail`.
  expect(step.price).toBe(Number(step.pricedetail.split(',')[2]))
  expect(found.data[1].sumto).toBeCloseTo(3 * Number(plain.orderprice))

  const id = order(found).result
  const bill = shop.company.bills.find((entry) => entry.id === id)!
  expect(bill).toMatchObject({
    billstate: c.BILL_STATE_DRAFT,
    waresumto: found.sumto,
    receivelinkman: '林晓梅',
    creatortype: c.CREATE_TYPE_CLIENT,
  })
  // Only the ordered lines leave the cart; the unselected one and the unknown ware stay.
  expect(carted()).toEqual([other.id, 1])
  expect(settle().data).toEqual([])
  // With no selected line left, sending the same order again is refused rather than creating a
  // second bill.
  expect(order(found).msg).toBe('请选择要订购的商品！')
})

test('a saved order matches everything that the client has sent for it', () => {
  const { skus } = goods()
  const [{ prop_value_id }] = skus.sku as { prop_value_id: string }[]
  // A ware with several units but no SKUs, so that the order covers a line in a unit other than
  // the base unit.
  const inUnits = shop.company.records[c.KVS_BASICTYPE_WARE].find(
    ({ isstop, useprop, unit }) => !isstop && !useprop && (unit as object[]).length,
  )!
  // The amount must be large enough for a coupon, which is checked below; otherwise the comparison
  // would not cover the discount.
  store([
    [skus, 20, { prop_value_id }],
    [inUnits, 1, { unitno: 1 }],
  ])
  const found = settle()
  const memo = '放门卫'
  const billid = order(found, { memo }).result
  const bill = shop.loadSource('bill', { billtype: c.PLQ_ORDER_BILLTYPE, billid }, REGULAR)
  const { linker } = shop.send('checkUser', {}, REGULAR).result.tenant_operator!
  const home = linker!.find(({ id }) => id === HOME)!
  // Uses the order page's own calculation, so the comparison fails if client and server disagree
  // on the amount.
  const sumto = amountToPay(found.sumto, 0, found.prefer_coupon)
  expect(found.prefer_coupon).toBeDefined()
  const sent = { deliverymode: c.DELIVERY_GETSELF, memo, sumto }
  expect(matchesRecord(bill, orderRecordOf(found.data, sent)) && matchesAddress(bill, home)).toBe(
    true,
  )
})

test('the total of an order is rounded like that of the cart', () => {
  const { plain } = goods()
  // Every price row is changed, so it does not matter which price type is applied.
  for (const row of plain.price as { price: number }[]) row.price = 2.01
  store([[plain, 0.5]])
  // 2.01 * 0.5 is 1.005, which floating point stores slightly below that value. Plain rounding of
  // the product would give 1.00 instead of 1.01.
  expect(settle().sumto).toBe(1.01)
})

test("staff can approve and ship a customer's order", () => {
  store([[goods().plain, 3]])
  const billid = order(settle()).result
  const read = () =>
    shop.send('getBillEdit', { billtype: c.PLQ_ORDER_BILLTYPE, billid }, STAFF).result.bill
  // The approval has to come first, as the shipment refers to a row in the `checked` list of the
  // bill.
  shop.send('kvsaChangeBillState', { id: billid, billstate: c.BILL_STATE_CHECKED }, STAFF)
  const [row] = read().checked!
  const [{ id: stock_id }] = shop.company.records[c.KVS_BASICTYPE_STOCK]
  const place = { stock_id, position_id: 0, batch_id: '', blocknumber: '', productdate: 0 }
  // Ships all 3 pieces ordered; `detail_id` ties the shipped quantity to the row of the order.
  const shipment = { detail: [{ detail_id: row.id, quantity: 3, ...place }], express_id: 0 }
  expect(shop.send('plqCenterOrderSend', { billid, ...shipment }, STAFF).msg).toBe('')
  expect(read().billstate).toBe(c.BILL_STATE_SENDED)
})

// Each case changes one field of an order that is otherwise valid. For the missing freight, the
// delivery mode changes to express while `expresssumto` stays 0.
test.each<[string, Partial<ClientOrder>, string]>([
  ['an outdated price', { sumto: 1 }, '订单金额已变化，请重新确认！'],
  ['missing freight', { deliverymode: c.DELIVERY_EXPRESS }, '订单金额已变化，请重新确认！'],
  ["another customer's address", { linkerid: 579_103 }, '收货地址不存在！'],
  ['a delivery mode that the company does not offer', { deliverymode: 4 }, '不支持其他！'],
  [
    'a coupon that the customer does not have',
    { prefer_coupon_id: 5 },
    '优惠券不能使用，请重新确认订单！',
  ],
])('an order with %s is refused, and the cart does not change', (_, more, message) => {
  const { plain } = goods()
  store([[plain, 1]])
  expect(order(settle(), more).msg).toBe(message)
  // The cart must survive a refusal, so that the customer can correct the order and send it again.
  expect(carted()).toEqual([plain.id])
})

test('orders above the stock are refused only if the company has set this', () => {
  const { plain } = goods()
  // Stored once for both attempts: the refused order leaves the cart as it was, so the second one
  // can use it.
  store([[plain, 100_000]])
  shop.company.system.zero_not_order = 1
  expect(order(settle()).msg).toContain('库存数量不足')
  shop.company.system.zero_not_order = 0
  expect(order(settle()).msg).toBe('')
})

// The columns after the name are area code, delivery mode, number of pieces, amount of the goods
// and expected freight. The first two rows lie on either side of a step: 10 pieces cost 5, and 11
// cost 7. In the third, the amount of 500 makes 31 pieces free.
test.each<[string, string, number, number, number, number]>([
  ['near, a few pieces', '350102', c.DELIVERY_EXPRESS, 10, 100, 5],
  ['near, more pieces', '350102', c.DELIVERY_EXPRESS, 11, 100, 7],
  ['near, for a large amount', '350102', c.DELIVERY_EXPRESS, 31, 500, 0],
  ['in the province', '350203', c.DELIVERY_EXPRESS, 25, 900, 14],
  ['elsewhere', '110101', c.DELIVERY_EXPRESS, 10, 900, 12],
  ['by carrier, in the province', '350102', c.DELIVERY_LOGIST, 45, 900, 42],
  ['to the door', '350102', c.DELIVERY_SENDHOME, 45, 900, 0],
  ['without an area', '', c.DELIVERY_EXPRESS, 45, 10, 0],
])('freight %s', (_, areacode, deliverymode, value, sumto, freight) => {
  const parcel = { areacode, deliverymode, value, sumto }
  expect(shop.send('calcExpress', parcel, REGULAR).result).toBe(freight)
})

test('the coupon with the largest discount is used, once only unless its order is cancelled', () => {
  const { plain } = goods()
  const kinds = shop.company.shop.couponKinds
  const claim = (name: string) =>
    shop.send(
      'webGetPreferCoupon',
      { prefer_coupon_type_id: kinds.find((kind) => kind.name === name)!.id },
      REGULAR,
    )
  // Starts without coupons, so that only the four claimed here can be chosen.
  shop.company.shop.coupons = []
  for (const name of ['新客立减', '满100减10', '满300减40', '月底才能用的券']) claim(name)
  const used = (sumto: number) => {
    // Rounds the quantity up so that the goods reach at least the given sum: at a price of 7, a
    // sum of 300 takes 43 pieces, which is 301.
    store([[plain, Math.ceil(sumto / Number(plain.orderprice))]])
    return settle().prefer_coupon?.sumto
  }
  // From 100 the second coupon beats the first, and from 300 the third beats both. The fourth is
  // never chosen, although it was claimed as well.
  expect([used(1), used(100), used(300)]).toEqual([5, 10, 40])

  // The cart from the last call of `used` is still stored, so this order takes the coupon of 40.
  const id = order(settle()).result
  // With the 40 spent, the next best coupon for the same amount is the one of 10.
  expect(used(300)).toBe(10)
  const bill = shop.company.bills.find((entry) => entry.id === id)!
  expect(bill).toMatchObject({ prefersumto: 40, billsumto: bill.waresumto - 40 })
  // Changing the state of the bill is enough to release the coupon; nothing is reset on the coupon
  // itself.
  bill.billstate = c.BILL_STATE_CANCEL
  expect(used(300)).toBe(40)
})

test('an order uses the cart that the same sign-in stored last', () => {
  const { plain, other } = goods()
  store([[plain, 1]], 'phone')
  // Remembered to show at the end that the second cart came from a different sign-in.
  const first = shop.world.carts[0].token
  shop.signIn(REGULAR)
  // The new sign-in has stored nothing yet, so the order still uses the cart from the earlier one.
  expect(settle().data[0].ware.id).toBe(plain.id)
  store([[other, 1]], 'desk')
  // Once the new sign-in has its own cart, that one is used, even though the older cart has
  // another id.
  expect(settle().data[0].ware.id).toBe(other.id)
  expect(first).not.toBe(shop.world.carts[0].token)
})

test('customers can change only their own addresses, and exactly one is the default', () => {
  const address = {
    ...{ company: '', linkman: '张三', tel: '13900000000', areacode: '350102' },
    ...{ province: '福建省', city: '福州市', county: '鼓楼区', address: '东街 1 号' },
  }
  // Without an id in `more` a new address is created; with one, the existing address is changed.
  const save = (more: object, who = REGULAR) =>
    shop.send('plqSaveClientLinker', { ...address, ismain: false, ...more }, who)
  const id = save({ ismain: true }).result
  // Reads the addresses as staff, so the check does not rely on the customer's own view.
  const shown = () =>
    shop.requestSource('clientlinker', { client_id: 579_001 }, STAFF).result.components.c
      .data as ClientLinker[]
  // Returns a list rather than one id, so that two defaults or none would make the test fail.
  const mains = () => shown().flatMap((row) => (row.ismain ? [row.id] : []))
  expect(mains()).toEqual([id])
  shop.send('plqIsMainClientLinker', { id: HOME }, REGULAR)
  // Choosing another default must also clear the previous one.
  expect(mains()).toEqual([HOME])

  // Another customer gets the same message as for an address that does not exist, both when
  // changing and when deleting it.
  expect(save({ id }, NEWCOMER).msg).toBe('收货地址不存在！')
  expect(shop.send('plqDeleteClientLinker', { id }, NEWCOMER).msg).toBe('收货地址不存在！')
  // A phone number of spaces counts as missing.
  expect(save({ tel: ' ' }).msg).toBe('请填写完整的收货地址！')
  shop.send('plqDeleteClientLinker', { id }, REGULAR)
  // Had the address without a phone number been stored, there would be three.
  expect(shown()).toHaveLength(2)
})
