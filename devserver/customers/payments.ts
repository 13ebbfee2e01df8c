import { getRangeTier, getTierPrice } from '@/trade'
import { S2F, S2I } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { CardRechargeRequest, PayOrder, SaveTier } from '@/server/contract'
import {
  accountOf,
  draw,
  isWithdrawn,
  money,
  now,
  paymentOf,
  post,
  type Bill,
  type Sketch,
} from '../ledger'
import { Refusal } from '../refusal'
import type { Company, World } from '../world'
import type { Customer, CustomerMethods } from './caller'
import { saveTiers } from './cards'
import { note } from './journal'
import { ownBill, ownCard } from './own'
import { balanceOf } from './user'

/** The accounts that take money online, and the settings that open each way to pay. */
const online: Record<number, number | undefined> = {
  [c.ACCOUNT_TYPE_WEIXIN]: c.PLQ_PAYMODE_WEIXIN,
  [c.ACCOUNT_TYPE_ALIPAY]: c.PLQ_PAYMODE_ALIPAY,
}
const settings: Record<number, string | undefined> = {
  [c.PLQ_PAYMODE_WEIXIN]: 'pay_wxpay_open',
  [c.PLQ_PAYMODE_ALIPAY]: 'pay_alipay_open',
  [c.PLQ_PAYMODE_DEBIT]: 'pay_debt_open',
  [c.PLQ_PAYMODE_FACE]: 'pay_cash_open',
}

function checkWay({ system }: Company, paymode: number) {
  const setting = settings[paymode]
  if (setting && !S2I(system[setting])) throw new Refusal('不支持此付款方式！')
}

const isOpen = ({ creatortype, billstate }: Bill) =>
  creatortype === c.CREATE_TYPE_CLIENT && billstate === c.BILL_STATE_DRAFT

/** Ends the payments of an order that are still open: their pay pages refuse from now on. */
export function cancelPayments({ bills }: Company, order_id: number) {
  for (const bill of bills)
    if (isOpen(bill) && bill.settle.some(({ settle_bill_id }) => settle_bill_id === order_id))
      bill.billstate = c.BILL_STATE_CANCEL
}

/** What a payment is for; of two for the same thing only the later one stays open. */
const purposeOf = ({ billtype, client_id, card, settle }: Bill) =>
  [billtype, client_id, card?.id, settle[0]?.settle_bill_id].join()

type Purpose = Pick<Sketch, 'billtype' | 'card' | 'settle' | 'prefersumto'>

/** A bill over money that a customer pays. */
function payment(customer: Customer, accounttype: number, sumto: number, purpose: Purpose): Bill {
  const { world, company, client, person } = customer
  const accounts: Sketch['accounts'] = [[accountOf(company, accounttype), sumto]]
  const sketch = { createtime: now(), creator: person, client_id: client.id, accounts, ...purpose }
  const bill = draw(company, sketch, () => world.nextId++)
  for (const other of company.bills)
    if (isOpen(other) && purposeOf(other) === purposeOf(bill)) other.billstate = c.BILL_STATE_CANCEL
  return { ...bill, creatortype: c.CREATE_TYPE_CLIENT }
}

/** One that is paid elsewhere stays open until its pay page has told how that went. */
function openPayment(customer: Customer, accounttype: number, sumto: number, purpose: Purpose) {
  const paymode = online[accounttype]
  if (!paymode) throw new Refusal('不支持此付款方式！')
  checkWay(customer.company, paymode)
  if (!(sumto > 0)) throw new Refusal('付款金额必须大于零！')
  const bill = payment(customer, accounttype, sumto, purpose)
  customer.company.bills.push(bill)
  return bill.id
}

/** Takes an amount as it was sent: a number, not a text, with two decimals at most. */
function amount(sent: unknown): number {
  const value = S2F(sent)
  if (money(value) !== sent) throw new Refusal('付款金额有误！')
  return value
}

/** Tops up a card or a customer's stored value, at a price that one of the tiers asks. */
function topUp(
  customer: Customer,
  request: CardRechargeRequest,
  tiers: SaveTier[],
  card?: Bill['card'],
) {
  const [billsumto, paysumto] = [amount(request.billsumto), amount(request.paysumto)]
  const fixed = tiers.filter(
    ({ savemode, beginsumto }) =>
      savemode === c.CARD_TYPE_SELF_SAVE_VALUE && beginsumto === billsumto,
  )
  const range = getRangeTier(tiers, billsumto)
  const prices = [...fixed, ...(range ? [range] : [])].map((tier) => getTierPrice(tier, billsumto))
  if (!range) prices.push(billsumto)
  if (!prices.includes(paysumto)) throw new Refusal('充值价格已变化，请重新确认！')
  return openPayment(customer, S2I(request.accounttype), paysumto, {
    billtype: c.KVS_BILLTYPE_SAVE_RECHARGE,
    card,
    prefersumto: money(billsumto - paysumto),
  })
}

/** A payment bill on its way to a pay page, under a key that nobody can guess. */
function prepare({ world, company, ...customer }: Customer, { billid, type, sumto }: PayOrder) {
  const bill = ownBill({ world, company, ...customer }, billid)
  const way = type === c.PAY_TYPE_ALIPAY ? c.ACCOUNT_TYPE_ALIPAY : c.ACCOUNT_TYPE_WEIXIN
  const [row] = bill.detail
  if (!isOpen(bill) || !('account_id' in row) || row.account_id !== accountOf(company, way))
    throw new Refusal('该支付已结束！')
  if (money(bill.waresumto) !== amount(sumto)) throw new Refusal('付款金额有误！')
  const key = crypto.randomUUID()
  world.payments.set(key, { company, billid: bill.id })
  return key
}

/** An order of the customer's own, unless it was cancelled. */
function orderToPay(customer: Customer, id: number): Bill {
  const order = ownBill(customer, id, c.PLQ_ORDER_BILLTYPE)
  if (isWithdrawn(order)) throw new Refusal('订单已取消！')
  return order
}

export const paymentMethods: CustomerMethods = {
  plqClientUpdateBillPayMode(customer, { billid, paymode }) {
    checkWay(customer.company, S2I(paymode))
    orderToPay(customer, billid).paymode = S2I(paymode)
  },

  /** A payment out of the customer's balance is made at once. */
  plqClientSaveGather(customer, { accounttype, order_id, billsumto }) {
    const { company, person } = customer
    const order = orderToPay(customer, order_id)
    const sumto = amount(billsumto)
    if (sumto <= 0) throw new Refusal('付款金额必须大于零！')
    if (sumto > paymentOf(company, order).balancesumto)
      throw new Refusal('付款金额不能大于订单金额！')
    const purpose = {
      billtype: c.PLQ_GATHER_BILLTYPE,
      settle: [{ settle_billtype: order.billtype, settle_bill_id: order.id, sumto }],
    }
    if (accounttype !== c.ACCOUNT_TYPE_CLIENT_BALANCE)
      return openPayment(customer, accounttype, sumto, purpose)
    if (sumto > balanceOf(customer)) throw new Refusal('余额支付不能大于余额！')
    const bill = payment(customer, accounttype, sumto, purpose)
    post(company, bill)
    note(order, person.name, '余额支付', `¥${sumto.toFixed(2)}`)
    return bill.id
  },

  plqClientSaveRecharge(customer, { accounttype, billsumto, paysumto }) {
    if (amount(billsumto) > amount(paysumto)) throw new Refusal('充值金额不能大于付款金额！')
    return openPayment(customer, accounttype, paysumto, { billtype: c.KVS_BILLTYPE_RECHARGE })
  },

  cardSaveRecharge: (customer, request) => topUp(customer, request, saveTiers(customer)),
  cardSaveCardRecharge(customer, request) {
    const card = ownCard(customer, request.card_id)
    return topUp(customer, request, saveTiers(customer, card), card)
  },

  kvsPayOrder(customer, order) {
    const address = `${customer.world.origin}/pay?key=${prepare(customer, order)}`
    return order.type === c.PAY_TYPE_ALIPAY ? { url: address } : { mweb_url: address }
  },
  kvsThirdPayOrder: (customer, order) => ({
    timeStamp: String(now()),
    nonceStr: 'demo',
    package: `prepay_id=${prepare(customer, order)}`,
    paySign: 'demo',
  }),

  getBillData(customer, { billid }) {
    const { id, billtype, billstate, createtime } = ownBill(customer, billid)
    return { id, billtype, billstate, createtime }
  },
}

const ended: Record<number, string | undefined> = {
  [c.BILL_STATE_CANCEL]: '该支付已取消！',
  [c.BILL_STATE_OVER]: '该支付已完成！',
}

/** What the pay page is about, and once somebody has answered it, how it went. */
export function payPage(world: World, { key, paid }: { key: string; paid?: boolean }) {
  const { company, billid } = world.payments.get(key) ?? {}
  const bill = company?.bills.find(({ id }) => id === billid)
  if (!company || !bill) throw new Refusal('该支付不存在！')
  const order = company.bills.find(({ id }) => id === bill.settle[0]?.settle_bill_id)
  // The order was paid at the counter meanwhile, or has become cheaper.
  if (order && isOpen(bill) && bill.waresumto > paymentOf(company, order).balancesumto)
    bill.billstate = c.BILL_STATE_CANCEL
  if (!isOpen(bill)) throw new Refusal(ended[bill.billstate] ?? '该支付已结束！')
  if (paid) {
    post(company, bill)
    if (order) note(order, bill.creator_name!, '在线支付', `¥${bill.waresumto.toFixed(2)}`)
  } else if (paid === false) bill.billstate = c.BILL_STATE_CANCEL
  return { company: company.tenant.name, number: bill.number, sumto: bill.waresumto }
}
