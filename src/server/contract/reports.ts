import type { Method } from '@/core/protocol'
import type { Stamp } from '@/core/comDriver'
import type { Basic } from './basic'

export type ReportRow = Record<string, unknown>

/** What a report is asked for; each has keys of its own. */
export interface ReportParam {
  querytype?: 'buy' | 'sale' | 'order'
  /** What one row stands for. */
  basictype?: number
  /** The stores, or the positions, that a distribution has columns for. */
  stock_ids?: number[]
  position_ids?: number[]
  [key: string]: unknown
}

export interface Report {
  /** What the page of a ledger starts from. */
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

/** What the business overview asks for. */
export interface ManageCenterParam {
  /** Answer the sales of the fixed periods too. */
  needhead?: boolean
  startdate: Stamp
  enddate: Stamp
  /** 0 for all. */
  stock_id?: number
}

interface Sum {
  sumto: number
}

interface Turnover extends Sum {
  cnt: number
  quantity: number
}

/** Sales and purchases as positive figures; each group may be missing. */
export interface ManageCenterData {
  today?: Sum
  yesterday?: Sum
  day7?: Sum
  day30?: Sum
  sale?: Turnover & { costsumto: number }
  buy?: Turnover
}

/** Which sales or purchases are summed, and by which kind of record. Ids are 0 for all. */
export interface StatListParam extends Record<RecordFilter, number> {
  querytype: 'sale' | 'buy'
  billtypes: number[]
  basictype: number
  startdate: Stamp
  enddate: Stamp
  /** Rows for records without any sale or purchase, too. */
  showall: 0 | 1
  /** Goods by SKU. */
  showsku: 0 | 1
}

export type RecordFilter =
  'client_id' | 'area_id' | 'person_id' | 'branch_id' | 'ware_id' | 'stock_id' | 'position_id'

/** On their way from the server sales are negative: goods that leave the store. */
export interface StatSums {
  quantity: number
  /** Before and after discount, without tax. */
  sumto: number
  discountsumto: number
  costsumto: number
  taxation: number
  taxsumto: number
}

/** The sums of one record. */
export interface StatRow extends StatSums {
  id: number
  name: string
  code?: string
  prop_value_name?: string
  standard?: string
  waretype?: string
}

/** What the client works out of the sums, shares in percent of the whole query. */
export interface StatFigures extends StatRow {
  discountprice: number
  discount: number
  gainsumto: number
  gainsumtoper: number
  discountsumtoper: number
}

export interface BalanceListParam {
  /** Customers, suppliers or other kinds of partners. */
  clienttypes: number[]
}

export interface BalanceSums {
  /** Topped up and not yet spent. */
  balancesumto: number
  receivesumto: number
  prereceivesumto: number
  payablesumto: number
  prepayablesumto: number
}

/** What is open between the company and a partner. */
export interface AccountBalanceRow extends BalanceSums {
  name: string
  code: string
}

/** Which goods are listed with their stock. Ids are 0 for all. */
export interface StockWareParam {
  version: 3
  ware_id: number
  stock_id: number
  position_id: number
  /** The class of the goods. */
  parent_id: number
  /** A row for each SKU, and for each batch. */
  showsku: 0 | 1
  showbatch: 0 | 1
  /** Goods without stock, too; stopped ones only when these are shown. */
  showall: 0 | 1
  showstop: 0 | 1
}

export interface StockWareRow {
  ware: Pick<Basic, 'id' | 'name'> &
    Partial<Record<'code' | 'barcode' | 'standard' | 'area' | 'brand' | 'unitname', string>> &
    Partial<Record<'retailprice' | 'orderprice', number>>
  prop_value_name: string
  quantity: number
  sumto: number
  /** Of one base unit; worked out by the client. */
  price?: number
  blocknumber?: string
  productdate?: Stamp
  expiredate?: Stamp
  provider?: { name: string }
}

export interface StockSums {
  quantity: number
  sumto: number
  /** The retail value of the rows that came with it; worked out by the client. */
  retailsumto?: number
}
