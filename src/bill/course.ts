import { getBillStateName, getPayModeName } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import {
  BILL_STATE_CANCEL,
  BILL_STATE_FORCEOVER,
  BILL_STATE_OVER,
  BILL_STATE_SENDED,
  BILL_STATE_STOCKED,
  KVS_BASICTYPE_STOCK,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { nameOf } from '@/server'
import type { BillRecord, OpenOrderRow, OrderPayment, WareDetail } from '@/server/contract'
import { loadedWare } from './open'
import type { GoodsRow } from './rows/row'

/** A row of an order with what is left to ship of it, from where, and how much of that now. */
export interface OrderRow extends GoodsRow {
  toquantity: number
  leftquantity: number
  currentquantity: number
  out_memo?: string
}

/** The store of its ware, else the company's for orders; no position or batch has been chosen yet. */
export async function tellOpenRow(row: OpenOrderRow): Promise<OrderRow> {
  const { toquantity, leftquantity, out_memo } = row
  const own = S2I(row.ware?.stock_id)
  const { order_default_stock, order_default_stock_name } = lxapp.system ?? {}
  const stock_out_id = own || S2I(order_default_stock)
  const name = own ? await nameOf(KVS_BASICTYPE_STOCK, own) : S2S(order_default_stock_name)
  return Object.assign(loadedWare(row), {
    toquantity,
    leftquantity,
    currentquantity: leftquantity,
    out_memo,
    stock_out_id,
    stock_out_name: stock_out_id ? name || S2S(row.stock_out_name) : '',
    position_out_id: 0,
    position_out_name: '',
    batch_id: '',
    blocknumber: '',
    productdate: 0,
    provider_name: '',
  })
}

/** A step of an order's course, with its state and time in words. */
export type Told<Entry> = Omit<Entry, 'createtime'> & { billstatename: string; createtime: string }

export const tell = <Entry extends { billstate: number; createtime: number }>(
  entry: Entry,
): Told<Entry> => ({
  ...entry,
  billstatename: getBillStateName(PLQ_ORDER_BILLTYPE, entry.billstate),
  createtime: formatStamp(entry.createtime),
})

/** A delivery, and what can be done with it next as long as it is open. */
export interface Delivery extends Told<BillRecord> {
  showover: boolean
  actionname?: string
  warequantity: number
}

const ended = [BILL_STATE_CANCEL, BILL_STATE_OVER, BILL_STATE_FORCEOVER]
const nextSteps: Record<number, string | undefined> = {
  [BILL_STATE_STOCKED]: '发货',
  [BILL_STATE_SENDED]: '收货',
  [BILL_STATE_OVER]: '收货',
}

export const tellDelivery = (delivery: BillRecord): Delivery => ({
  ...tell(delivery),
  showover: !ended.includes(S2I(delivery.billstate)),
  actionname: nextSteps[S2I(delivery.billstate)],
  warequantity: (delivery.detail ?? []).reduce(
    (sum, row) => sum + S2F((row as WareDetail).quantity),
    0,
  ),
})

export interface PaymentTold extends Told<OrderPayment> {
  paymodename: string
  /** Account and holder, a line each. */
  bankinfo?: string
}

export const tellPayment = (payment: OrderPayment): PaymentTold => ({
  ...tell(payment),
  paymodename: getPayModeName(payment.paymode, PLQ_ORDER_BILLTYPE),
  ...(payment.bank && { bankinfo: `${S2S(payment.account)}\n${S2S(payment.holder)}` }),
})
