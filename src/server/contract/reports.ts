import type { Method } from '@/core/protocol'
import type { Stamp } from '@/core/comDriver'
import type { Basic } from './basic'

export type ReportRow = Record<string, unknown>

/** The common parameters of all reports. Each report has further parameters of its own. */
export interface ReportParam {
  querytype?: 'buy' | 'sale' | 'order'
  /** The type of record that each row is about. */
  basictype?: number
  /** The stores or positions that get a column of their own. */
  stock_ids?: number[]
  position_ids?: number[]
  [key: string]: unknown
}

export interface Report {
  /** The balance before the first row of the page. */
  init?: ReportRow
  detail?: ReportRow[]
  foot?: ReportRow
}

type ReportName =
  | 'businessDayReport'
  | 'getAccountDataList'
  | 'getAccountDataDetail'
  | 'getStockWare'
  | 'getStockCheck'
  | 'getStockDist'
  | 'getPositionDist'
  | 'getChangeDist'
  | 'getStockWareDetail'
  | 'getClientAccountDetail'
  | 'getAccountDetail'
  | 'getClientAccountList'
  | 'getAccountTypeList'
  | 'getAssetDebtList'
  | 'getGainList'
  | 'getBossReport'
  | 'getManageDetail'
  | 'getManageList'
  | 'customerVerify'

export type ReportMethods = Record<ReportName, Method<ReportParam, Report>>

/** Parameters of the business overview. */
export interface ManageCenterParam {
  /** Whether to return the sales of today, yesterday, 7 and 30 days, too. */
  needhead?: boolean
  startdate: Stamp
  enddate: Stamp
  /** The store; 0 for all. */
  stock_id?: number
}

interface Sum {
  sumto: number
}

interface Turnover extends Sum {
  cnt: number
  quantity: number
}

/** The business overview. Sales and purchases are both positive numbers. */
export interface ManageCenterData {
  today?: Sum
  yesterday?: Sum
  day7?: Sum
  day30?: Sum
  sale?: Turnover & { costsumto: number }
  buy?: Turnover
}

/**
 * Filters of the sales and purchase statistics; 0 for all. `basictype` is the type of record that each row is about.
 */
export interface StatListParam extends Record<RecordFilter, number> {
  querytype: 'sale' | 'buy'
  billtypes: number[]
  basictype: number
  startdate: Stamp
  enddate: Stamp
  /** Whether to include records without any sale or purchase. */
  showall: 0 | 1
  /** Whether goods have a row for each SKU. */
  showsku: 0 | 1
}

export type RecordFilter =
  'client_id' | 'area_id' | 'person_id' | 'branch_id' | 'ware_id' | 'stock_id' | 'position_id'

/** Sums of sales or purchases. The server sends sales as negative figures, as the goods leave the store. */
export interface StatSums {
  quantity: number
  /** The sum before and after the discount, without tax. */
  sumto: number
  discountsumto: number
  costsumto: number
  taxation: number
  taxsumto: number
}

/** The sums for one record, e.g. one customer. */
export interface StatRow extends StatSums {
  id: number
  name: string
  code?: string
  prop_value_name?: string
  standard?: string
  waretype?: string
}

/** Figures calculated by the client. Fields that end in `per` are shares of the total in percent. */
export interface StatFigures extends StatRow {
  discountprice: number
  discount: number
  gainsumto: number
  gainsumtoper: number
  discountsumtoper: number
}

export interface BalanceListParam {
  /** The types of customers and suppliers to include. */
  clienttypes: number[]
}

export interface BalanceSums {
  /** What the customer has topped up and not spent yet. */
  balancesumto: number
  receivesumto: number
  prereceivesumto: number
  payablesumto: number
  prepayablesumto: number
}

/** The amounts that the company and a customer or supplier owe each other. */
export interface AccountBalanceRow extends BalanceSums {
  name: string
  code: string
}

/** Filters of the stock list; 0 for all. */
export interface StockWareParam {
  version: 3
  ware_id: number
  stock_id: number
  position_id: number
  /** The category of the goods. */
  parent_id: number
  /** Whether there is a row for each SKU, and for each batch. */
  showsku: 0 | 1
  showbatch: 0 | 1
  /** Whether to include goods without stock. */
  showall: 0 | 1
  /** With `showall`: whether to include discontinued goods without stock, too. */
  showstop: 0 | 1
}

export interface StockWareRow {
  ware: Pick<Basic, 'id' | 'name'> &
    Partial<Record<'code' | 'barcode' | 'standard' | 'area' | 'brand' | 'unitname', string>> &
    Partial<Record<'retailprice' | 'orderprice', number>>
  prop_value_name: string
  quantity: number
  sumto: number
  /** The price per base unit, calculated by the client. */
  price?: number
  blocknumber?: string
  productdate?: Stamp
  expiredate?: Stamp
  provider?: { name: string }
}

export interface StockSums {
  quantity: number
  sumto: number
  /** The retail value of the rows in the same response, calculated by the client. */
  retailsumto?: number
}
