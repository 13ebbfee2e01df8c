import * as c from '@/core/constants'
import type {
  DataOf,
  MoneyDetail,
  OpenOrderRow,
  OrderProgress,
  OrderPayment,
  WareDetail,
} from '@/server/contract'
import { Refusal } from '../refusal'
import type { Company } from '../world'
import { goodsRowsOf, isPosted, moneyRowsOf, type Bill } from './bill'
import { money } from './money'
import { nextNumber } from './numbers'
import { post } from './post'
import { paymentStatus } from './settle'

/** The deliveries of an order, the oldest first. */
const deliveriesOf = ({ bills }: Company, order: Bill) =>
  bills.filter(({ order_id }) => order_id === order.id)

/** The rows of an approved order that are not completely shipped, with the shipped and the remaining quantity. */
function unshippedRows(company: Company, order: Bill): OpenOrderRow[] {
  if (order.billstate !== c.BILL_STATE_CHECKED) return []
  const shipped = deliveriesOf(company, order).filter(isPosted).flatMap(goodsRowsOf)
  return goodsRowsOf(order)
    .map((row) => {
      const shippedOfRow = shipped.filter(({ order_detail_id }) => order_detail_id === row.id)
      const toquantity = money(shippedOfRow.reduce((sum, { quantity }) => sum + quantity, 0))
      return { ...row, toquantity, leftquantity: money(row.quantity - toquantity) }
    })
    .filter(({ leftquantity }) => leftquantity > 0)
}

/**
 * Updates the state of an order from its deliveries. It changes only when everything is shipped, and then
 * follows the delivery that is furthest behind.
 */
function updateOrderState(company: Company, order: Bill) {
  if (unshippedRows(company, order).length) return
  order.billstate = Math.min(...deliveriesOf(company, order).map(({ billstate }) => billstate))
}

type Shipment = Omit<DataOf<'plqCenterOrderSend'>, 'billid'>

interface Sender {
  id: number
  name: string
  time: number
  nextId: () => number
}

/** Ships goods of an order: takes them out of stock with a new delivery. */
export function shipOrder(company: Company, order: Bill, shipment: Shipment, sender: Sender): Bill {
  if (order.billstate !== c.BILL_STATE_CHECKED) throw new Refusal('单据状态错误！')
  if (!shipment.detail.length) throw new Refusal('请选择出库商品！')
  const unshipped = unshippedRows(company, order)
  const detail = shipment.detail.map((sent): WareDetail => {
    const { detail_id, stock_id, position_id, quantity, ...rest } = sent
    const row = unshipped.find(({ id }) => id === detail_id)
    if (!row || !(quantity > 0) || quantity > row.leftquantity)
      throw new Refusal('出库数量大于未出库数量！')
    const leftBefore = row.leftquantity
    const leftAfter = money(leftBefore - quantity)
    row.leftquantity = leftAfter
    const ordered = goodsRowsOf(order).find(({ id }) => id === detail_id)!
    // The value shipped is the difference of two rounded values. So the deliveries add up exactly to the order.
    const valueOf = (sumto: number, count: number) => money((sumto * count) / row.quantity)
    const valueOfShipped = (sumto: number) =>
      money(valueOf(sumto, leftBefore) - valueOf(sumto, leftAfter))
    return {
      ...ordered,
      ...rest,
      id: sender.nextId(),
      order_detail_id: row.id,
      stock_out_id: stock_id,
      position_out_id: position_id,
      quantity,
      sumto: valueOfShipped(row.sumto),
      discountsumto: valueOfShipped(row.discountsumto),
      taxation: valueOfShipped(row.taxation),
      taxsumto: valueOfShipped(row.taxsumto),
    }
  })
  const delivery = createDelivery(company, order, detail, shipment, sender)
  post(company, delivery)
  updateOrderState(company, order)
  return delivery
}

function createDelivery(
  company: Company,
  order: Bill,
  detail: WareDetail[],
  { express_id, express_no, memo = '' }: Shipment,
  { id: creator_id, name: creator_name, time: createtime, nextId }: Sender,
): Bill {
  const sum = (field: 'quantity' | 'discountsumto' | 'taxation') =>
    money(detail.reduce((total, row) => total + row[field], 0))
  const billsumto = money(sum('discountsumto') + sum('taxation'))
  const stores = new Set(detail.map(({ stock_out_id }) => stock_out_id))
  const receive = Object.entries(order).filter(([field]) => field.startsWith('receive'))
  return {
    ...Object.fromEntries(receive),
    id: nextId(),
    billtype: c.PLQ_OUT_BILLTYPE,
    billstate: c.BILL_STATE_DRAFT,
    number: nextNumber(company, c.PLQ_OUT_BILLTYPE, createtime, creator_id),
    createtime,
    creator_id,
    creator_name,
    creatortype: c.CREATE_TYPE_PERSON,
    order_id: order.id,
    client_id: order.client_id,
    person_id: order.person_id,
    stock_out_id: stores.size === 1 ? detail[0].stock_out_id : undefined,
    express_id,
    express_no,
    summary: `订货单 ${order.number} 出库`,
    memo,
    warequantity: sum('quantity'),
    waresumto: sum('discountsumto'),
    taxation: sum('taxation'),
    billsumto,
    paysumto: 0,
    balancesumto: billsumto,
    detail,
    settle: [],
  }
}

/** The states that a delivery may have before it gets a new state. */
const statesBefore: Record<number, number[] | undefined> = {
  [c.BILL_STATE_SENDED]: [c.BILL_STATE_STOCKED],
  // A customer who picks up the goods receives them without a shipment.
  [c.BILL_STATE_OVER]: [c.BILL_STATE_STOCKED, c.BILL_STATE_SENDED],
}

/** Marks a delivery as sent or received. Returns its order, which may get a new state, too. */
export function setDeliveryState(company: Company, delivery: Bill, billstate: number): Bill {
  if (!statesBefore[billstate]?.includes(delivery.billstate)) throw new Refusal('单据状态错误！')
  delivery.billstate = billstate
  const order = company.bills.find(({ id }) => id === delivery.order_id)!
  updateOrderState(company, order)
  return order
}

const paymodes: Record<number, number | undefined> = {
  [c.ACCOUNT_TYPE_CASH]: c.PLQ_PAYMODE_CASH,
  [c.ACCOUNT_TYPE_BANK]: c.PLQ_PAYMODE_BANK,
  [c.ACCOUNT_TYPE_WEIXIN]: c.PLQ_PAYMODE_WEIXIN,
  [c.ACCOUNT_TYPE_ALIPAY]: c.PLQ_PAYMODE_ALIPAY,
  [c.ACCOUNT_TYPE_CLIENT_BALANCE]: c.PLQ_PAYMODE_BALANCE,
}

/** The payments for an order, in all states. */
function paymentsOf({ bills, records }: Company, order: Bill): OrderPayment[] {
  const modeOf = ({ account_id }: MoneyDetail) =>
    paymodes[
      Number(records[c.KVS_BASICTYPE_ACCOUNT].find(({ id }) => id === account_id)?.accounttype)
    ]
  return bills.flatMap((bill) => {
    const settled = bill.settle.filter(({ settle_bill_id }) => settle_bill_id === order.id)
    if (!settled.length) return []
    const { id, number, billstate, createtime, memo } = bill
    const sumto = money(settled.reduce((sum, row) => sum + row.sumto, 0))
    const paymode = modeOf(moneyRowsOf(bill)[0]) ?? c.PLQ_PAYMODE_NO
    return { id, number, billstate, createtime, memo, sumto, paymode }
  })
}

/** The progress of an order for its page: payments, deliveries and what is left to ship. */
export const orderProgress = (company: Company, order: Bill): OrderProgress => ({
  ...paymentStatus(company, order),
  checked: unshippedRows(company, order),
  out: deliveriesOf(company, order),
  gather: paymentsOf(company, order),
})
