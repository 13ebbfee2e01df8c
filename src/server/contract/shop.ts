import type { BillFields, ReceiveAddress } from './bills'
import type { PreferCouponType } from './cards'
import type { ListData, ListParam } from './pageData'

/** Fields of a ware that customers can see. */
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
  /** 1 if the ware has SKUs. */
  useprop: number
  minorder: number
  handorder: number
  /** 1: presale, 2: no longer sold. */
  orderlimit: number
}

/**
 * The price per unit for the current customer. The `pricedetail` "10,12,9.5,48,8.8" means: the price is 10, from 12
 * units on 9.5, and from 48 units on 8.8.
 */
interface ShopPrice {
  unitno: number
  clientprice: number
  retailprice: number
  pricetype: number
  pricedetail: string
}

/** A ware in a list, with the price of its base unit. */
export interface ShopWare extends ShopWareFields, ShopPrice {
  unitrate: number
  stockquantity: number
}

/** A ware with all its units and SKUs. */
export interface ShopWareDetail extends ShopWareFields {
  saleunit: number
  usepropprice: number
  /** Further units. The base unit is `unitname` of the ware. */
  unit: { unitno: number; unitname: string; unitrate: number; saleunit: number }[]
  prop: { id: number; name: string; detail: { id: number; name: string }[] }[]
  sku: { prop_value_id: string; prop_value_name: string; code: string }[]
  /** A price for each unit, and for each SKU if SKUs have different prices. */
  price: (ShopPrice & { prop_value_id: string })[]
  /** The stock in base units, for each SKU. An empty `prop_value_id` is the total of the ware. */
  stockquantity: SkuStock[]
  /** The weight of a base unit in kg. */
  weight: number
}

interface SkuStock {
  prop_value_id: string
  value: number
}

/** A line of the cart that is being ordered, with the current price. */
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

/** A preview of an order: the selected lines of the cart on the server, and the coupon with the highest discount. */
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

/** The open amount of an order, and the balance of its customer. */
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

/** An order or a return in the list of its customer. */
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
  /** The quantities that were shipped, returned, and requested to be returned. */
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
  /** The name of the action. */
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

/** An order or a return as its customer can see it. */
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

/** A `CustomerBill` for display: with names for its codes, and the time as text. */
export interface ShownCustomerBill extends Omit<CustomerBill, 'createtime'> {
  createtime: string
  billtypename: string
  billstatename: string
  paystatename: string
  deliveryname: string
  invoicetypename: string
}

/** A customer's cards and coupons. `type` is one of `CONSUMER_TYPE_*`. */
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

/** A rule for the price of a top-up, for one fixed amount or for all amounts in a range. */
export interface SaveTier {
  id: number
  /** `CARD_TYPE_SELF_SAVE_*`: a range or a fixed amount. */
  savemode: number
  /** `CARD_TYPE_SELF_GIVE_*`: whether `givesumto` is a percentage or a price. */
  givemode: number
  /** The fixed amount. For a range, the amounts must be higher than this. */
  beginsumto: number
  endsumto: number
  givesumto: number
}

export interface CardRecharge {
  cardtype: { id: number; name: string; save: SaveTier[] }
  system: { pay_wxpay_open: number; pay_alipay_open: number }
}

/**
 * Selects the log of a card (`card_id`) or of a customer's stored money (`client_id`). The id that is not needed is 0.
 */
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

/** The data sources of the customers' pages, with the types of their parameters and data. */
export interface ShopSources {
  warelist: Source<ListParam, ListData<ShopWare>>
  /** Goods that have a tag. */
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
/** The data that a component's `showData` gets from its source. */
export type SourceData<Name extends SourceName> = ShopSources[Name]['data']
