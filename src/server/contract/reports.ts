import type { Method } from '@/core/protocol'
import type { Stamp } from '@/core/comDriver'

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
