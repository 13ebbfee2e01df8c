// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import * as c from '@/core/constants'
import { accountIdOf, draw, now, partnerBalances } from './ledger'
import { NEWCOMER, REGULAR, STAFF, testShop } from './testShop'

let shop: ReturnType<typeof testShop>
// Some tests change an order's total or the company's settings and do not restore them, so the
// shop is made anew before each test.
beforeEach(() => (shop = testShop()))

const [WEIXIN, ALIPAY, BALANCE] = [
  c.ACCOUNT_TYPE_WEIXIN,
  c.ACCOUNT_TYPE_ALIPAY,
  c.ACCOUNT_TYPE_CLIENT_BALANCE,
]

/** An order that is not paid at all. */
const unpaid = () =>
  shop
    .loadSource('orderlist', { pagesize: 30 }, REGULAR)
    .list.detail.find(({ billstate, paystate }) => billstate === 2 && paystate === 1)!
/**
 * Loads the order and its customer again on each call, so a test sees the state after its last
 * request.
 */
const due = (billid: number) => shop.loadSource('orderpayaction', { billid }, REGULAR)

/**
 * On success `result` is the id of the new payment, which `payPage` and `stateOf` take. On refusal
 * `msg` holds the reason.
 */
const gather = (order_id: number, billsumto: number, accounttype = WEIXIN, who = REGULAR) =>
  shop.send('plqClientSaveGather', { accounttype, gathermode: 1, order_id, billsumto }, who)
const stateOf = (billid: number) => shop.send('getBillData', { billid }, REGULAR).result.billstate

/** Requests the pay page and returns the key in its address, or the error message. */
function payPage(billid: number, sumto: number, type = c.PAY_TYPE_WEIXIN) {
  const { result, msg } = shop.send('kvsPayOrder', { mode: 3, type, billid, sumto }, REGULAR)
  // The reply carries the address in one of two fields. The base passed to `URL` below merely lets
  // a relative address be parsed, since only the key is read.
  const address = result?.mweb_url ?? result?.url
  return address ? new URL(address, 'http://x').searchParams.get('key')! : msg
}
/**
 * Without `paid` this just reads the payment; true or false reports the outcome. The key alone
 * tells which payment is meant, so no customer is passed.
 */
const answer = (key: string, paid?: boolean) =>
  shop.call({ method: 'payPage', data: { key, paid } })

test('an order counts as paid when its pay page reports success', () => {
  const { id, billsumto } = unpaid()
  const payment = gather(id, 10).result
  const key = payPage(payment, 10)
  expect(answer(key)).toMatchObject({
    result: { sumto: 10, number: expect.stringMatching(/^DHSK\d/) },
  })
  // Opening the page changes nothing: the payment is still a draft and the order unpaid.
  expect([stateOf(payment), due(id).bill.paystate]).toEqual([c.BILL_STATE_DRAFT, 1])

  answer(key, true)
  expect(stateOf(payment)).toBe(c.BILL_STATE_OVER)
  expect(due(id).bill).toMatchObject({ paysumto: 10, balancesumto: billsumto - 10, paystate: 2 })
  // The key is still recognised after success, but a repeated report is refused, so the amount is
  // not posted twice.
  expect(answer(key, true).msg).toBe('该支付已完成！')
})

test('a second payment for an order cancels the first, and cancelling the order cancels its payment', () => {
  const { id, billtype, billsumto } = unpaid()
  const first = gather(id, billsumto).result
  const key = payPage(first, billsumto)
  // The new payment replaces the open one even though it uses another account type, so the two
  // cannot both be paid.
  const second = gather(id, billsumto, ALIPAY).result
  expect([first, second].map(stateOf)).toEqual([c.BILL_STATE_CANCEL, c.BILL_STATE_DRAFT])
  // The page of the first payment may still be open, so its old key must be refused too, as must a
  // request for a new page.
  expect(answer(key, true).msg).toBe('该支付已取消！')
  expect(payPage(first, billsumto)).toBe('该支付已结束！')

  shop.send('plqClientOrderCancel', { billtype, billid: id, memo: '不要了吧' }, REGULAR)
  expect(stateOf(second)).toBe(c.BILL_STATE_CANCEL)
  expect(gather(id, 1).msg).toBe('订单已取消！')
})

test('an order that was paid at the counter cannot be paid online as well', () => {
  const { id, billtype, billsumto } = unpaid()
  // The pay page is requested before the receipt is saved, to show that a key handed out earlier
  // stops working once the order is settled.
  const key = payPage(gather(id, billsumto).result, billsumto)
  const sketch = {
    billtype: c.KVS_BILLTYPE_GATHER,
    createtime: now(),
    creator: { id: 1, name: '' },
    client_id: shop.company.bills.find((bill) => bill.id === id)!.client_id,
    accounts: [[accountIdOf(shop.company, c.ACCOUNT_TYPE_CASH), billsumto]] as [number, number][],
    settle: [{ settle_billtype: billtype, settle_bill_id: id, sumto: billsumto }],
  }
  const none = {
    billid: 0,
    number: 'SK1',
    card_id: 0,
    save: [],
    cash_coupon: [],
    prefer_coupon: [],
  }
  // `billid` 0 saves a new bill, and the finished state posts it at once, so it settles the order
  // without a further request.
  const receipt = { ...draw(shop.company, sketch, () => 0), ...none, billstate: c.BILL_STATE_OVER }
  expect(shop.send('kvsaSaveBill', receipt, STAFF)).toMatchObject({ error_code: 0 })
  expect(due(id).bill.balancesumto).toBe(0)
  expect(answer(key, true).msg).toBe('该支付已取消！')
})

test('a failed payment leaves the order unpaid', () => {
  const { id } = unpaid()
  const payment = gather(id, 5, ALIPAY).result
  // The payment was made for Alipay, so the default WeChat page is refused. The payment itself
  // stays open, as the next request shows.
  expect(payPage(payment, 5)).toBe('该支付已结束！')
  answer(payPage(payment, 5, c.PAY_TYPE_ALIPAY), false)
  expect([stateOf(payment), due(id).bill.paysumto]).toEqual([c.BILL_STATE_CANCEL, 0])
})

test('a payment from the balance is posted at once and cannot be made twice', () => {
  const { id, billsumto } = unpaid()
  const { balancesumto } = due(id).client
  // No pay page is involved: the request itself settles the order and lowers the customer's
  // balance by the same amount.
  expect(gather(id, billsumto, BALANCE).msg).toBe('')
  expect(due(id)).toMatchObject({
    bill: { balancesumto: 0, paystate: 3 },
    client: { balancesumto: balancesumto - billsumto },
  })
  // Nothing is due any more, so any positive amount exceeds what is left to pay.
  expect(gather(id, billsumto, BALANCE).msg).toBe('付款金额不能大于订单金额！')
})

// `unpaid` looks up an order of the regular customer, so the newcomer asks for somebody else's and
// is told that it does not exist.
test.each<[string, number, number, string | undefined, string]>([
  ['more than is due', 99_999, WEIXIN, REGULAR, '付款金额不能大于订单金额！'],
  ['nothing', 0, WEIXIN, REGULAR, '付款金额必须大于零！'],
  ['part of a cent', 1.005, WEIXIN, REGULAR, '付款金额有误！'],
  ['any amount in cash', 1, c.ACCOUNT_TYPE_CASH, REGULAR, '不支持此付款方式！'],
  ["another customer's order", 1, WEIXIN, NEWCOMER, '单据不存在！'],
])('a payment of %s is refused', (_, sumto, accounttype, who, message) => {
  expect(gather(unpaid().id, sumto, accounttype, who).msg).toBe(message)
})

test('paying more than the balance is refused, and so is a pay page for a wrong amount', () => {
  const { id } = unpaid()
  const order = shop.company.bills.find((bill) => bill.id === id)!
  // The total is raised so that 2000 stays below what is due, and the balance is the limit that
  // refuses it.
  order.billsumto = 5000
  expect(gather(id, 2000, BALANCE).msg).toBe('余额支付不能大于余额！')
  expect(payPage(gather(id, 2000).result, 1)).toBe('付款金额有误！')
})

test('a top-up increases the balance when it is paid', () => {
  const balance = () => shop.loadSource('clientbalance', {}, REGULAR).client.balancesumto
  const before = balance()
  const topUp = (billsumto: number, paysumto: number) =>
    shop.send('plqClientSaveRecharge', { accounttype: WEIXIN, billsumto, paysumto }, REGULAR)
  // A top-up of 100 for a payment of 1 would credit more than is paid.
  expect(topUp(100, 1).msg).toBe('充值金额不能大于付款金额！')
  const first = topUp(50, 50).result
  const second = topUp(60, 60).result
  // As with orders, a new top-up cancels the open one, so the balance grows by 60 and not by 110.
  expect([first, second].map(stateOf)).toEqual([c.BILL_STATE_CANCEL, c.BILL_STATE_DRAFT])
  answer(payPage(second, 60), true)
  expect(balance()).toBe(before + 60)
  // The ledger must agree with the balance that the customer's page shows.
  expect(partnerBalances(shop.company).get(579_001)!.balancesumto).toBe(before + 60)
})

// The text '60' is refused although it reads as a valid amount, and 60.005 because it has a
// fraction of a cent. Both top-up methods must check this.
test.each<unknown>(['60', 60.005, null])('a top-up of %j is refused', (sumto) => {
  const amounts = { billsumto: sumto as number, paysumto: sumto as number }
  const request = { accounttype: WEIXIN, ...amounts }
  const card = { ...request, card_id: 5_790_010 }
  expect(shop.send('plqClientSaveRecharge', request, REGULAR).msg).toBe('付款金额有误！')
  expect(shop.send('cardSaveCardRecharge', card, REGULAR).msg).toBe('付款金额有误！')
})

// Two prices are accepted for 500, 450 and 490, because it is a fixed tier and also lies within a
// range. 400 matches neither.
test.each<[string, number, number, string]>([
  ['a fixed amount at its price', 500, 450, ''],
  ['a fixed amount at the price of its range', 500, 490, ''],
  ['an amount within a range', 600, 558, ''],
  ['an amount without a tier, at full price', 3000, 3000, ''],
  ['an outdated price', 500, 400, '充值价格已变化，请重新确认！'],
])(
  'the price of a card top-up must match the tiers of the card type: %s',
  (_, billsumto, paysumto, message) => {
    const card_id = 5_790_010
    const log = () =>
      shop.loadSource('getcardsavechangelist', { card_id }, REGULAR).list.foot.currentsumto
    const before = log()
    const request = { card_id, accounttype: WEIXIN, billsumto, paysumto }
    const { result, msg } = shop.send('cardSaveCardRecharge', request, REGULAR)
    expect(msg).toBe(message)
    // A refused top-up has no payment whose page could be opened.
    if (message) return
    answer(payPage(result, paysumto), true)
    // The card gains the top-up amount, not the price: paying 450 adds 500.
    expect(log()).toBeCloseTo(before + billsumto)
  },
)

test('a customer can choose a pay mode that the company offers, and staff can see it', () => {
  const { id } = unpaid()
  const choose = (paymode: string) =>
    shop.send('plqClientUpdateBillPayMode', { billid: id, paymode }, REGULAR).msg
  // One setting is a number and the other a string. The text '0' is truthy in JavaScript but has
  // to count as off, so the WeChat payment below is refused.
  Object.assign(shop.company.system, { pay_cash_open: 0, pay_wxpay_open: '0' })
  expect(['7', '8'].map(choose)).toEqual(['', '不支持此付款方式！'])
  expect(gather(id, 1).msg).toBe('不支持此付款方式！')
  const orders = shop.send('getBillList', { billtype: 10001, payselect: 1 }, STAFF).result.detail!
  // The mode was sent as the text '7' and comes back as a number.
  expect(orders.find((order) => order.id === id)).toMatchObject({ paymode: 7 })

  shop.send('kvsaChangeBillState', { id, billstate: c.BILL_STATE_CANCEL }, STAFF)
  // Mode 7 was accepted before, so it is the cancelled order that causes this refusal.
  expect(choose('7')).toBe('订单已取消！')
})
