import type { Done, Method } from '@/core/protocol'
import type { BillHeader, BillRecord, WareDetail } from './bills'

/** An order row that is not completely shipped yet. */
export interface OpenOrderRow extends WareDetail {
  /** The shipped and the remaining quantity. */
  toquantity: number
  leftquantity: number
  out_memo?: string
}

/** A payment for an order. */
export interface OrderPayment {
  id: number
  number: string
  billstate: number
  createtime: number
  paymode: number
  sumto: number
  memo?: string
  bank?: string
  account?: string
  holder?: string
}

/** What happened to an order so far. */
export interface OrderProgress {
  checked?: OpenOrderRow[]
  /** The deliveries. */
  out?: BillRecord[]
  gather?: OrderPayment[]
  log?: Pick<BillHeader, 'billstate' | 'createtime'>[]
}

/** A row of an order that is being shipped. */
export interface OrderSendDetail {
  detail_id: number
  stock_id: number
  position_id: number
  batch_id: string
  blocknumber: string
  productdate: number
  expiredate?: number
  provider_id?: number
  quantity: number
  memo?: string
}

/** A new order. Its goods are the selected lines of the customer's cart on the server. */
export interface ClientOrder {
  linkerid: number
  deliverymode: number
  todate: 0
  sumto: number
  taxrate: 0
  expresssumto: number
  taxsumto: number
  prefer_coupon_id: number
  memo: string
}

/** A payment for an order. Only online payments have a `gathermode`. */
export interface ClientGather {
  accounttype: number
  gathermode?: number
  order_id: number
  billsumto: number
}

export interface ClientBackRequest {
  order_id: number
  memo: string
  detail: { order_detail_id: number; quantity: number }[]
}

export interface ClientRechargeRequest {
  accounttype: number
  billsumto: number
  paysumto: number
}

type BillId = { billid: number }
type BillTypeAndId = { billtype: number; billid: number }

export interface OrderMethods {
  /** Returns the id of the delivery. */
  plqCenterOrderSend: Method<
    {
      billid: number
      detail: OrderSendDetail[]
      /** 0 for no carrier. */
      express_id: number
      express_no: string
      memo?: string
    },
    number
  >
  plqCenterOutSend: Method<BillId, Done>
  plqCenterOutOver: Method<BillId, Done>
  plqCenterGatherOver: Method<BillId, unknown>
  plqCenterExtractCashOver: Method<BillId, unknown>
  plqCenterGetBillPayAction: Method<BillId, unknown>
  plqCenterGetBillEdit: Method<BillTypeAndId, unknown>
  plqCenterGetFundList: Method<object, unknown>
  plqCenterGetBillList: Method<object, unknown>
  plqCenterSaveGather: Method<object, unknown>
  plqGetStoreList: Method<{ tenant_id: number; tenant_app_id: number }, unknown>
  plqGetOrderPayList: Method<object, unknown>

  /** The next three methods return the id of the created bill. */
  plqClientSaveOrder: Method<ClientOrder, number>
  plqClientSaveGather: Method<ClientGather, number>
  plqClientSaveRecharge: Method<ClientRechargeRequest, number>
  plqClientSaveBack: Method<ClientBackRequest, Done>
  plqClientUpdateBillPayMode: Method<{ billid: number; paymode: string }, Done>
  plqClientOrderCancel: Method<BillTypeAndId & { memo: string }, Done>
  plqClientOrderLog: Method<BillTypeAndId & { memo: string }, Done>
  plqClientOrderSend: Method<BillTypeAndId, Done>
  plqClientOutOver: Method<BillId, Done>
}
