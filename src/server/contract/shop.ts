import type { BillFields, ReceiveAddress } from './bills'
import type { PreferCouponType } from './cards'
import type { ListData, ListParam } from './pageData'

/** What customers learn of a ware; prices are those of who asks. */
interface ShopWareFields {
  id: number
  name: string
  code: string
  image: { imagepath: string }[]
  imagepath: string
  tag: { id: number; name: string; stringvalue1?: string }[]
  title: string
  standard: string
  waretype: string
  unitname: string
  /** It comes in SKUs. */
  useprop: number
  minorder: number
  handorder: number
  /** Sold before it is there (1), or no longer (2). */
  orderlimit: number
}

/** A price, for a quantity of one unit: `pricedetail` has its steps, as "10,12,9.5,48,8.8". */
interface ShopPrice {
  unitno: number
  clientprice: number
  retailprice: number
  pricetype: number
  pricedetail: string
}

/** A ware in a list, in its base unit. */
export interface ShopWare extends ShopWareFields, ShopPrice {
  unitrate: number
  stockquantity: number
}

/** A ware with all that one can choose of it. */
export interface ShopWareDetail extends ShopWareFields {
  saleunit: number
  usepropprice: number
  /** The further units; the base unit is the ware's own. */
  unit: { unitno: number; unitname: string; unitrate: number; saleunit: number }[]
  prop: { id: number; name: string; detail: { id: number; name: string }[] }[]
  sku: { prop_value_id: string; prop_value_name: string; code: string }[]
  /** A row for each unit, and for each SKU where these have prices of their own. */
  price: (ShopPrice & { prop_value_id: string })[]
  /** In base units: of the ware under the empty key, and of each SKU. */
  stockquantity: SkuStock[]
  /** Of a base unit, in kilograms. */
  weight: number
}

interface SkuStock {
  prop_value_id: string
  value: number
}

/** What is ordered of a ware: one line of the cart, at today's price. */
export interface OrderLine extends Omit<ShopPrice, 'clientprice'> {
  prop_value_id: string
  prop_value_name: string
  unitrate: number
  unitname: string
  price: number
  quantity: number
  sumto: number
  retailsumto: number
  selected: number
}

/** What an order would come to: the ticked lines of the stored cart, and the coupon that takes off most. */
export interface OrderSettle {
  data: {
    ware: ShopWareDetail
    props: OrderLine[]
    quantity: number
    sumto: number
    retailsumto: number
    selected: number
  }[]
  quantity: number
  sumto: number
  prefer_coupon?: { id: number; name: string; sumto: number }
}

/** What is due for an order, and what its customer has topped up. */
export interface OrderPayAction {
  bill: Pick<
    CustomerBill,
    | 'id'
    | 'billtype'
    | 'number'
    | 'billstate'
    | 'paystate'
    | 'billsumto'
    | 'paysumto'
    | 'balancesumto'
  >
  client: { balancesumto: number }
}

/** An order or a return in its customer's list. */
export interface CustomerBillRow {
  id: number
  billtype: number
  number: string
  createtime: number
  billstate: number
  billstatename: string
  paystate: number
  billsumto: number
  warequantity: number
}

/** A row of an order or a return. */
export interface CustomerBillLine {
  id: number
  ware: { id: number; name: string; image: { imagepath: string }[] }
  prop_value_name: string
  unitname: string
  price: number
  quantity: number
  sumto: number
  /** Shipped, sent back, and asked to be taken back. */
  toquantity: number
  backquantity: number
  backingquantity: number
}

export interface CustomerDelivery {
  id: number
  number: string
  billtype: number
  billstate: number
  createtime: number
  express?: { name: string }
  express_no: string
  memo: string
  detail: { id: number; quantity: number }[]
}

export interface BillLogEntry {
  createtime: number
  creator_name: string
  /** What was done. */
  logname: string
  memo: string
}

type Sums =
  | 'billsumto'
  | 'waresumto'
  | 'expresssumto'
  | 'prefersumto'
  | 'paysumto'
  | 'balancesumto'
  | 'warequantity'

/** An order or a return, as its customer sees it. */
export interface CustomerBill extends Required<Pick<BillFields, Sums>>, ReceiveAddress {
  id: number
  billtype: number
  number: string
  createtime: number
  billstate: number
  paystate: number
  paymode: number
  deliverymode: number
  todate: number
  invoicetype: number
  memo: string
  detail: CustomerBillLine[]
  out: CustomerDelivery[]
  log: BillLogEntry[]
}

/** The same, once its codes have names and its time is text. */
export interface ShownCustomerBill extends Omit<CustomerBill, 'createtime'> {
  createtime: string
  billtypename: string
  billstatename: string
  paystatename: string
  deliveryname: string
  invoicetypename: string
}

/** What a customer holds; `CONSUMER_TYPE_*` says of which kind. */
export interface CardPackage {
  detail: {
    type: number
    data: {
      id: number
      typename: string
      code: string
      covercolor: string
      cover_url: string
      logo_url: string
    }
  }[]
}

/** What topping up costs: a value at its price, or any value within a range. */
export interface SaveTier {
  id: number
  /** `CARD_TYPE_SELF_SAVE_*`: a range, or one value. */
  savemode: number
  /** `CARD_TYPE_SELF_GIVE_*`: a percentage of the value, or a price. */
  givemode: number
  /** The value, or what the range begins above. */
  beginsumto: number
  endsumto: number
  givesumto: number
}

export interface CardRecharge {
  cardtype: { id: number; name: string; save: SaveTier[] }
  system: { pay_wxpay_open: number; pay_alipay_open: number }
}

/** Whose changes are listed: a card's, or a customer's stored value. Ids are 0 for none. */
export interface CardLogParam {
  card_id: number
  client_id: number
  tenant_id: number
  tenant_app_id: number
}

interface Source<Param, Data> {
  param: Param
  data: Data
}

type BillListRange = ListParam & { startdate: number; enddate: number }

/** The data sources of the customers' pages: what they are asked, and what they answer. */
export interface ShopSources {
  warelist: Source<ListParam, ListData<ShopWare>>
  /** Goods that carry a tag. */
  waretagged: Source<object, { basic: ShopWare; link?: number }[]>
  wareselect: Source<{ basicid: number }, ShopWareDetail>
  warearray: Source<{ wareids: number[] }, ShopWareDetail[]>
  followlist: Source<ListParam, ListData<ShopWare & { ware_id: number }>>

  ordersettle: Source<object, OrderSettle>
  orderpayaction: Source<{ billid: number }, OrderPayAction>
  orderlist: Source<BillListRange, ListData<CustomerBillRow>>
  backlist: Source<BillListRange, ListData<CustomerBillRow>>
  bill: Source<{ billtype: number; billid: number }, CustomerBill>

  clientbalance: Source<object, { client: { balancesumto: number } }>
  cardpackage: Source<object, CardPackage>
  cardrecharge: Source<{ card_id?: number; client_id?: number }, CardRecharge>
  cardtypememo: Source<{ card_type_id: number }, { memo: string }>
  getcardpointchangelist: Source<
    ListParam & CardLogParam,
    ListData<{ createtime: number; point: number }, { currentpoint: number }>
  >
  getcardsavechangelist: Source<
    ListParam & CardLogParam,
    ListData<{ createtime: number; sumto: number }, { currentsumto: number }>
  >
  prefercouponcenter: Source<ListParam, ListData<PreferCouponType>>
}

export type SourceName = keyof ShopSources
/** What a screen's `showData` is given by its source. */
export type SourceData<Name extends SourceName> = ShopSources[Name]['data']
