import type { Done, Method } from '@/core/protocol'
import type { ClientLinker } from '@/core/session'
import type { Basic } from './basic'
import type { CheckListRow } from './checks'
import type { OrderProgress } from './orders'
import type { ListParam } from './pageData'

/** The delivery address of a bill: the fields of an address, each with the prefix `receive`. */
export type ReceiveAddress = Partial<
  Record<`receive${Exclude<keyof ClientLinker, 'id' | 'ismain'>}`, string>
>

/** Fields that a bill has both when it is loaded and when it is saved. */
export interface BillFields extends ReceiveAddress {
  number: string
  /** Unix time in seconds, like all times here; 0 for none. */
  createtime: number
  paydate?: number
  todate?: number
  memo?: string
  comment?: string
  summary?: string
  /** Default percentages of discount and tax for new rows. */
  defdiscount?: number
  deftax?: number
  chargesumto?: number
  cutsumto?: number
  discount?: number
  discountsumto?: number
  prefercouponsumto?: number
  prefersumto?: number
  expresssumto?: number
  expressdirpaysumto?: number
  warequantity: number
  waresumto: number
  taxation: number
  billsumto: number
  paysumto: number
  balancesumto: number
  out_id?: number

  client_id?: number
  person_id?: number
  branch_id?: number
  stock_in_id?: number
  stock_out_id?: number
  express_id?: number
  express_account_id?: number
}

/** The header of a bill. The server sends ids such as `client_id`. The client adds the records, e.g. `client`. */
export interface BillHeader extends BillFields {
  id: number
  billtype: number
  billstate: number
  paystate?: number
  /** The payment method that the customer chose for an order; 0 for none yet. */
  paymode?: number
  express_no?: string
  creator_id?: number
  creatortype?: number
  creator_name?: string
  /** The order that a delivery belongs to. */
  order_id?: number

  client?: Basic
  person?: Basic
  branch?: Basic
  stock_in?: Basic
  stock_out?: Basic
  express?: Basic
  express_account?: Basic
  card?: BillCard
}

/** A member card on a bill. */
export interface BillCard {
  id: number
  /** The card number. */
  name: string
  holdername?: string
  holdertel?: string
  client_operator_name?: string
  card_type_name?: string
  person_name?: string
  image_url?: string
  currentpoint?: number
  startdate?: number
  enddate?: number
  holderbirthday?: number
  state?: number
  card_type?: { name: string }
  cardtype?: {
    id: number
    name?: string
    covercolor?: string
    right?: { righttype: number; basic_id: number; quantity: number }[]
  }
}

/** Fields that a goods row has both when the bill is loaded and when it is saved. */
export interface WareFields {
  id: number
  order_detail_id?: number
  orientation: number
  ware_id: number
  /** The SKU: ids of its property values. Empty for goods without SKUs. */
  prop_value_id: string
  /** 0 for the base unit. */
  unitno: number
  unitrate: number
  barcode?: string
  batch_id: string
  blocknumber: string
  productdate: number
  expiredate: number
  provider_id: number
  pricetype: number
  stock_in_id: number
  position_in_id: number
  stock_out_id: number
  position_out_id: number
  quantity: number
  price: number
  sumto: number
  discount: number
  discountprice: number
  discountsumto: number
  taxrate: number
  taxation: number
  taxprice: number
  taxsumto: number
  costprice?: number
  costsumto?: number
  originquantity?: number
  originunitno?: number
  state: number
  promote_id?: number
  serial?: string[]
  memo?: string
}

/** A goods row of a saved bill. The server sends only ids. The client adds the ware and the names. */
export interface WareDetail extends WareFields {
  ware?: Basic
  unitname?: string
  originunitname?: string
  prop_value_name?: string
  stock_in_name?: string
  stock_out_name?: string
  position_in_name?: string
  position_out_name?: string
  provider_name?: string
}

/** A money row: a payment, a discount, a charge, the freight paid, or the row of a money bill. */
export interface MoneyDetail {
  id?: number
  orientation: number
  account_id: number
  sumto: number
  memo?: string
  /** The carrier of a freight payment. */
  client_id?: number
  account?: Basic
}

export type BillDetail = WareDetail | MoneyDetail

/** How much is paid of another bill or, without `settle_bill_id`, of the bill itself. */
export interface SettleRow {
  settle_billtype?: number
  settle_bill_id?: number
  sumto: number
  /** 1 if the row settles the freight. */
  express?: number
  billsumto?: number
  paysumto?: number
  balancesumto?: number
  createtime?: number
}

interface Voucher {
  id: number
  name: string
  username?: string
  sumto?: number
  client_operator_name?: string
  person_name?: string
  createtime?: number
  enddate?: number
}

/** Stored-value cards and coupons that pay for a part of the bill. */
export interface VoucherUses {
  save: { save: Voucher; sumto: number }[]
  cash_coupon: { cash_coupon: Voucher; sumto: number }[]
  prefer_coupon: { prefer_coupon: Voucher; sumto: number }[]
}

export interface BillRecord extends BillHeader, Partial<VoucherUses>, OrderProgress {
  detail?: BillDetail[]
  settle?: SettleRow[]
}

/** Further data for editing a bill: the server's time, rounding rules for retail, and the company's accounts. */
export interface BillPlug {
  now?: number
  retail_decimal_mode?: number
  retail_cut_mode?: number
  ACCOUNT_CASH_ID: number
  ACCOUNT_SAVE_ID?: number
  ACCOUNT_CHARGE_ID?: number
  ACCOUNT_PREFER_ID?: number
  ACCOUNT_CASH_COUPON_ID?: number
  ACCOUNT_PREFER_COUPON_ID?: number
}

export interface BillEdit {
  bill: BillRecord
  plug: BillPlug
}

/** A bill as it is sent to be saved. */
export interface BillPacket extends BillFields {
  /** 0 creates a new bill. */
  billid: number
  billstate: number
  billtype: number
  card_id: number
  expressno?: string
  detail: ((Omit<WareFields, 'id'> & { id?: number; unitname?: string }) | MoneyDetail)[]
  save: { save_id: number; sumto: number }[]
  cash_coupon: { cash_coupon_id: number; sumto: number }[]
  prefer_coupon: { prefer_coupon_id: number; sumto: number }[]
  settle: SettleRow[]
}

/** A ware in a certain store, position and batch. */
export interface WareLocation {
  ware_id: number
  prop_value_id: string
  unitno: number
  batch_id: string
  stock_id: number
  position_id: number
}

export interface BatchRow {
  id: number
  batch_id: string
  blocknumber: string
  productdate?: number
  expiredate?: number
  provider_id?: number
  provider_name?: string
  price?: number
  stock_id?: number
  stock_name?: string
  position_id?: number
  position_name?: string
  /** The stock of this batch, in base units. */
  quantity?: number
}

/** The filters of the source `billList`. An id of 0 means any. */
export interface BillListParam {
  billtype?: number | string
  /** If this list is not empty, it replaces `billtype`. */
  billtypes?: number[]
  billstates?: number[]
  paystates?: number[]
  /** 1: orders for which the customer has chosen a payment method, 2: orders without one. */
  payselect?: number | ''
  startdate?: number
  enddate?: number
  client_id?: number
  area_id?: number
  person_id?: number
  branch_id?: number
  ware_id?: number
  stock_id?: number
  position_id?: number
}

/** A bill in a list, with the names of its customer, employee and states. */
export interface BillRow extends BillHeader {
  client_name: string
  person_name: string
  billstatename: string
  paystatename: string
}

/** The type `unknown` stands for results that the client does not use yet. */
export interface BillMethods {
  /** `billid` 0 returns a new bill that already has its number. */
  getBillEdit: Method<{ billtype: number; billid: number; simplemode?: number }, BillEdit>
  /** Returns the id of the bill. */
  kvsaSaveBill: Method<BillPacket, number | string>
  kvsaChangeBillState: Method<{ id: number; billstate: number }, Done>
  kvsaDeleteBill: Method<{ id: number }, Done>
  billDelete: Method<{ bill_id: number }, Done>
  getBillData: Method<
    { billid: number },
    Pick<BillHeader, 'id' | 'billtype' | 'billstate' | 'createtime'>
  >
  getBillAccountDetail: Method<{ billid: number }, { name: string; sumto: number }[]>
  getNumber: Method<{ type: number; date: number }, string>
  getNextBill: Method<{ billtype: number; billid: number; next: number; otherbill: number }, number>
  getBillStockQuantity: Method<WareLocation, number>
  getStockWareBatch: Method<
    { ware_id: number; prop_value_id: string; stock_id?: number; position_id?: number },
    BatchRow[]
  >
  getStockWareSerial: Method<
    {
      ware_id: number
      prop_value_id: string
      batch_id: string
      stock_id?: number
      position_id?: number
    },
    unknown
  >
  getBillPrice: Method<
    {
      billtype: number
      orientation: number
      ware_id: number
      prop_value_id: string
      unitno: number
      card_id: number
      client_id: number
      trackunit: boolean
    },
    unknown
  >
  getBillTrack: Method<object, unknown>
  getBillList: Method<
    BillListParam & ListParam,
    { detail?: BillRow[]; foot?: { totalpage: number } }
  >
  getCheckList: Method<
    BillListParam & ListParam,
    { detail?: CheckListRow[]; foot?: { totalpage: number } }
  >
  getSettleList: Method<
    {
      billtype: number
      pageid: number
      pagesize: number
      client_id: number
      startdate: number
      enddate: number
      number: string
      summary: string
      express: number
      billids: number[]
    },
    { detail?: SettleRow[] }
  >
  changeBillTag: Method<{ billid: number; bill_tag_id: number; selected: boolean }, Done>
  updateBillPrintCount: Method<{ billid: number; mode: number; value: number }, Done>
}
