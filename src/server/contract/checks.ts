import type { Ware } from '@/trade'
import type { Stamp } from '@/core/comDriver'
import type { Done, Method } from '@/core/protocol'
import type { Basic } from './basic'

/** Identifies a row of a stock check. `position_id` 0 means no particular position. */
export interface CheckRowKey {
  ware_id: number
  /** Empty for goods without SKUs. */
  prop_value_id: string
  stock_id: number
  position_id: number
}

/** A batch, either as recorded in the books or as counted. Fields that were never entered are missing, '' or 0. */
export interface CheckBatch {
  blocknumber?: string
  productdate?: Stamp
  expiredate?: Stamp
  provider_id?: number
  provider_name?: string
  quantity?: number | string
}

/** The counted quantity of a ware in one place, with `stock_quantity` and `stock_batch` from the books. */
export interface CheckRow extends CheckRowKey {
  ware: Ware
  prop_value_name: string
  stock_name: string
  position_name: string
  stock_quantity: number
  stock_batch: CheckBatch[]
  /** The counted quantity, possibly as the typed text. */
  quantity: number | string
  batch: CheckBatch[]
}

/** A stock check. Fields that the client does not know are sent back unchanged. */
export interface CheckBill {
  /** 0 until the check is saved. */
  id: number
  number: string
  billtype: number
  billstate: number
  createtime?: Stamp
  stock_id?: number
  stock?: Pick<Basic, 'name'>
  detail?: CheckRow[]
}

/** A check as it is sent to be saved. `billid` 0 creates a new one. */
export interface CheckPacket extends CheckBill {
  billid: number
  createtime: Stamp
  stock_id: number
  detail: CheckRow[]
}

/** A row of the stock list. From this list, users choose goods to count. */
export interface StockRow extends CheckRowKey {
  ware: Ware
  prop_value_name?: string
  stock?: Pick<Basic, 'name'>
  position?: Pick<Basic, 'name'>
  quantity: number
  batch?: CheckBatch[]
}

/** A stock check in the list of checks. */
export interface CheckListRow {
  id: number
  billtype: number
  billstate: number
  /** Added by the client. */
  billstatename?: string
  number: string
  createtime: Stamp
  creator_id: number
  creator_name: string
  /** The bills that were created when the check was finished. */
  result?: { id: number; number: string; billtype: number }[]
}

export interface CheckMethods {
  /** `billid` 0 returns a new check that already has its number. */
  getCheckEdit: Method<
    { billtype: number; billid: number; loadquantity: number },
    { bill: CheckBill }
  >
  kvsaSaveCheck: Method<CheckPacket, { bill_id: number; number: string }>
  /** Finishes a check: creates bills for missing and surplus goods. */
  kvsaOverCheck: Method<{ billid: number }, Done>
}
