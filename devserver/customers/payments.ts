import { getRangeTier, getTopUpPrice } from '@/trade'
import { S2F, S2I } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { CardRechargeRequest, PayOrder, SaveTier } from '@/server/contract'
import {
  accountIdOf,
  draw,
  isWithdrawn,
  money,
  now,
  paymentStatus,
  post,
  type Bill,
  type BillSketch,
} from '../ledger'
import { Refusal } from '../refusal'
import type { Company, World } from '../world'
import type { Customer, CustomerMethods } from './caller'
import { saveTiers } from './cards'
import { addLogEntry } from './journal'
import { requireOwnBill, requireOwnCard } from './own'
import { balanceOf } from './user'

/** The pay mode of each account type for online payments, and the setting that allows each pay mode. */
const onlinePayModes: Record<number, number | undefined> = {
  [c.ACCOUNT_TYPE_WEIXIN]: c.PLQ_PAYMODE_WEIXIN,
  [c.ACCOUNT_TYPE_ALIPAY]: c.PLQ_PAYMODE_ALIPAY,
}
const payModeSettings: Record<number, string | undefined> = {
  [c.PLQ_PAYMODE_WEIXIN]: 'pay_wxpay_open',
  [c.PLQ_PAYMODE_ALIPAY]: 'pay_alipay_open',
  [c.PLQ_PAYMODE_DEBIT]: 'pay_debt_open',
  [c.PLQ_PAYMODE_FACE]: 'pay_cash_open',
}

function checkPayMode({ system }: Company, paymode: number) {
  const setting = payModeSettings[paymode]
  if (setting && !S2I(system[setting])) throw new Refusal('不支持此付款方式！')
}

const isOpenPayment = ({ creatortype, billstate }: Bill) =>
  creatortype === c.CREATE_TYPE_CLIENT && billstate === c.BILL_STATE_DRAFT

/** Cancels the open payments of an order. Their pay pages no longer accept them. */
export function cancelPayments({ bills }: Company, order_id: number) {
  for (const bill of bills)
    if (
      isOpenPayment(bill) &&
      bill.settle.some(({ settle_bill_id }) => settle_bill_id === order_id)
    )
      bill.billstate = c.BILL_STATE_CANCEL
}

/** Identifies the purpose of a payment. Of several payments for the same purpose, only the latest stays open. */
const purposeOf = ({ billtype, client_id, card, settle }: Bill) =>
  [billtype, client_id, card?.id, settle[0]?.settle_bill_id].join()

type Purpose = Pick<BillSketch, 'billtype' | 'card' | 'settle' | 'prefersumto'>

/** Creates the bill for a customer's payment and cancels earlier open payments for the same purpose. */
function createPayment(
  customer: Customer,
  accounttype: number,
  sumto: number,
  purpose: Purpose,
): Bill {
  const { world, company, client, person } = customer
  const accounts: BillSketch['accounts'] = [[accountIdOf(company, accounttype), sumto]]
  const sketch = { createtime: now(), creator: person, client_id: client.id, accounts, ...purpose }
  const bill = draw(company, sketch, () => world.nextId++)
  for (const other of company.bills)
    if (isOpenPayment(other) && purposeOf(other) === purposeOf(bill))
      other.billstate = c.BILL_STATE_CANCEL
  return { ...bill, creatortype: c.CREATE_TYPE_CLIENT }
}

/** Creates an online payment and returns its id. It stays open until its pay page reports the outcome. */
function openPayment(customer: Customer, accounttype: number, sumto: number, purpose: Purpose) {
  const paymode = onlinePayModes[accounttype]
  if (!paymode) throw new Refusal('不支持此付款方式！')
  checkPayMode(customer.company, paymode)
  if (!(sumto > 0)) throw new Refusal('付款金额必须大于零！')
  const bill = createPayment(customer, accounttype, sumto, purpose)
  customer.company.bills.push(bill)
  return bill.id
}

/** Checks an amount in a request. It must be a number, not text, with at most two decimals. */
function parseAmount(sent: unknown): number {
  const value = S2F(sent)
  if (money(value) !== sent) throw new Refusal('付款金额有误！')
  return value
}

/**
 * Starts a payment that tops up a card or the customer's stored money. The price must follow from the tiers. An amount
 * outside all tiers costs its full value.
 */
function topUp(
  customer: Customer,
  request: CardRechargeRequest,
  tiers: SaveTier[],
  card?: Bill['card'],
) {
  const [billsumto, paysumto] = [parseAmount(request.billsumto), parseAmount(request.paysumto)]
  const prices = tiers
    .filter(({ savemode }) => savemode === c.CARD_TYPE_SELF_SAVE_VALUE)
    .filter(({ beginsumto }) => beginsumto === billsumto)
    .map((tier) => getTopUpPrice(tier, billsumto))
  const range = getRangeTier(tiers, billsumto)
  prices.push(range ? getTopUpPrice(range, billsumto) : billsumto)
  if (!prices.includes(paysumto)) throw new Refusal('充值价格已变化，请重新确认！')
  return openPayment(customer, S2I(request.accounttype), paysumto, {
    billtype: c.KVS_BILLTYPE_SAVE_RECHARGE,
    card,
    prefersumto: money(billsumto - paysumto),
  })
}

/** Prepares the pay page for an open payment. Returns the key in the page's address, which nobody can guess. */
function preparePayPage(customer: Customer, { billid, type, sumto }: PayOrder) {
  const { world, company } = customer
  const bill = requireOwnBill(customer, billid)
  if (!isOpenPayment(bill)) throw new Refusal('该支付已结束！')
  const accounttype = type === c.PAY_TYPE_ALIPAY ? c.ACCOUNT_TYPE_ALIPAY : c.ACCOUNT_TYPE_WEIXIN
  const [row] = bill.detail
  if (!('account_id' in row) || row.account_id !== accountIdOf(company, accounttype))
    throw new Refusal('该支付已结束！')
  if (money(bill.waresumto) !== parseAmount(sumto)) throw new Refusal('付款金额有误！')
  const key = crypto.randomUUID()
  world.payments.set(key, { company, billid: bill.id })
  return key
}

/** Finds an order of the customer. Refuses cancelled orders. */
function requirePayableOrder(customer: Customer, id: number): Bill {
  const order = requireOwnBill(customer, id, c.PLQ_ORDER_BILLTYPE)
  if (isWithdrawn(order)) throw new Refusal('订单已取消！')
  return order
}

export const paymentMethods: CustomerMethods = {
  plqClientUpdateBillPayMode(customer, { billid, paymode }) {
    checkPayMode(customer.company, S2I(paymode))
    requirePayableOrder(customer, billid).paymode = S2I(paymode)
  },

  /** Pays an order. A payment from the customer's balance is posted at once, all others need a pay page. */
  plqClientSaveGather(customer, { accounttype, order_id, billsumto }) {
    const { company, person } = customer
    const order = requirePayableOrder(customer, order_id)
    const sumto = parseAmount(billsumto)
    if (sumto <= 0) throw new Refusal('付款金额必须大于零！')
    if (sumto > paymentStatus(company, order).balancesumto)
      throw new Refusal('付款金额不能大于订单金额！')
    const purpose = {
      billtype: c.PLQ_GATHER_BILLTYPE,
      settle: [{ settle_billtype: order.billtype, settle_bill_id: order.id, sumto }],
    }
    if (accounttype !== c.ACCOUNT_TYPE_CLIENT_BALANCE)
      return openPayment(customer, accounttype, sumto, purpose)
    if (sumto > balanceOf(customer)) throw new Refusal('余额支付不能大于余额！')
    const bill = createPayment(customer, accounttype, sumto, purpose)
    post(company, bill)
    addLogEntry(order, person.name, '余额支付', `¥${sumto.toFixed(2)}`)
    return bill.id
  },

  plqClientSaveRecharge(customer, { accounttype, billsumto, paysumto }) {
    if (parseAmount(billsumto) > parseAmount(paysumto))
      throw new Refusal('充值金额不能大于付款金额！')
    return openPayment(customer, accounttype, paysumto, { billtype: c.KVS_BILLTYPE_RECHARGE })
  },

  cardSaveRecharge: (customer, request) => topUp(customer, request, saveTiers(customer)),
  cardSaveCardRecharge(customer, request) {
    const card = requireOwnCard(customer, request.card_id)
    return topUp(customer, request, saveTiers(customer, card), card)
  },

  kvsPayOrder(customer, order) {
    const address = `${customer.world.origin}/pay?key=${preparePayPage(customer, order)}`
    return order.type === c.PAY_TYPE_ALIPAY ? { url: address } : { mweb_url: address }
  },
  kvsThirdPayOrder: (customer, order) => ({
    timeStamp: String(now()),
    nonceStr: 'demo',
    package: `prepay_id=${preparePayPage(customer, order)}`,
    paySign: 'demo',
  }),

  getBillData(customer, { billid }) {
    const { id, billtype, billstate, createtime } = requireOwnBill(customer, billid)
    return { id, billtype, billstate, createtime }
  },
}

const endedMessages: Record<number, string | undefined> = {
  [c.BILL_STATE_CANCEL]: '该支付已取消！',
  [c.BILL_STATE_OVER]: '该支付已完成！',
}

/** Method of the pay page: returns what is to be paid. With `paid`, it records whether the payment succeeded. */
export function payPage(world: World, { key, paid }: { key: string; paid?: boolean }) {
  const { company, billid } = world.payments.get(key) ?? {}
  const bill = company?.bills.find(({ id }) => id === billid)
  if (!company || !bill) throw new Refusal('该支付不存在！')
  const order = company.bills.find(({ id }) => id === bill.settle[0]?.settle_bill_id)
  // Less is due than this payment: the order was paid at the counter meanwhile, or has become cheaper.
  if (order && isOpenPayment(bill) && bill.waresumto > paymentStatus(company, order).balancesumto)
    bill.billstate = c.BILL_STATE_CANCEL
  if (!isOpenPayment(bill)) throw new Refusal(endedMessages[bill.billstate] ?? '该支付已结束！')
  if (paid) {
    post(company, bill)
    if (order) addLogEntry(order, bill.creator_name!, '在线支付', `¥${bill.waresumto.toFixed(2)}`)
  } else if (paid === false) bill.billstate = c.BILL_STATE_CANCEL
  return { company: company.tenant.name, number: bill.number, sumto: bill.waresumto }
}
