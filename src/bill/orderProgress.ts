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
import { loadRecordName } from '@/server'
import type { BillRecord, OpenOrderRow, OrderPayment, WareDetail } from '@/server/contract'
import { toGoodsRow } from './open'
import type { GoodsRow } from './rows/row'

/** A row of an order, with the quantities that matter for shipping. */
export interface OrderRow extends GoodsRow {
  /** Shipped so far. */
  toquantity: number
  /** Not shipped yet. */
  leftquantity: number
  /** To be shipped now. The user can change this quantity. */
  currentquantity: number
  out_memo?: string
}

/** Prepares a row of an order for shipping. The place in the warehouse and the batch are left empty. */
export async function createOrderRow(row: OpenOrderRow): Promise<OrderRow> {
  const { toquantity, leftquantity, out_memo } = row
  const store = await defaultStoreOf(row)
  const storeName = store.name || S2S(row.stock_out_name)
  return Object.assign(toGoodsRow(row), {
    toquantity,
    leftquantity,
    currentquantity: leftquantity,
    out_memo,
    stock_out_id: store.id,
    stock_out_name: store.id ? storeName : '',
    position_out_id: 0,
    position_out_name: '',
    batch_id: '',
    blocknumber: '',
    productdate: 0,
    provider_name: '',
  })
}

/** Returns the warehouse from which a ware is shipped: its own, or else the company's default for orders. */
async function defaultStoreOf({ ware }: OpenOrderRow) {
  const wareStoreId = S2I(ware?.stock_id)
  if (wareStoreId) {
    const name = await loadRecordName(KVS_BASICTYPE_STOCK, wareStoreId)
    return { id: wareStoreId, name }
  }
  const { order_default_stock, order_default_stock_name } = lxapp.system ?? {}
  return { id: S2I(order_default_stock), name: S2S(order_default_stock_name) }
}

/** An entry in the history of an order, with its state and time as text. */
export type FormattedEntry<Entry> = Omit<Entry, 'createtime'> & {
  billstatename: string
  createtime: string
}

export const toListEntry = <Entry extends { billstate: number; createtime: number }>(
  entry: Entry,
): FormattedEntry<Entry> => ({
  ...entry,
  billstatename: getBillStateName(PLQ_ORDER_BILLTYPE, entry.billstate),
  createtime: formatStamp(entry.createtime),
})

export interface Delivery extends FormattedEntry<BillRecord> {
  /** Whether the delivery is still open, so that its next step can be carried out. */
  showover: boolean
  /** The name of the next step, e.g. "发货" (send). */
  actionname?: string
  warequantity: number
}

const closedStates = [BILL_STATE_CANCEL, BILL_STATE_OVER, BILL_STATE_FORCEOVER]
const nextStepNames: Record<number, string | undefined> = {
  [BILL_STATE_STOCKED]: '发货',
  [BILL_STATE_SENDED]: '收货',
  [BILL_STATE_OVER]: '收货',
}

export function toDeliveryEntry(delivery: BillRecord): Delivery {
  const billstate = S2I(delivery.billstate)
  const rows = (delivery.detail ?? []) as WareDetail[]
  const isClosed = closedStates.includes(billstate)
  return {
    ...toListEntry(delivery),
    showover: !isClosed,
    actionname: nextStepNames[billstate],
    warequantity: rows.reduce((sum, { quantity }) => sum + S2F(quantity), 0),
  }
}

export interface FormattedPayment extends FormattedEntry<OrderPayment> {
  paymodename: string
  /** Bank account and account holder, on separate lines. */
  bankinfo?: string
}

export const toPaymentEntry = (payment: OrderPayment): FormattedPayment => ({
  ...toListEntry(payment),
  paymodename: getPayModeName(payment.paymode, PLQ_ORDER_BILLTYPE),
  ...(payment.bank && { bankinfo: `${S2S(payment.account)}\n${S2S(payment.holder)}` }),
})
