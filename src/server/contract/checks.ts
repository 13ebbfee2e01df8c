import type { Ware } from '@/trade'
import type { Stamp } from '@/core/comDriver'
import type { Done, Method } from '@/core/protocol'
import type { Basic } from './basic'

/** What counted goods are told apart by. No position stands for the store itself. */
export interface CheckRowKey {
  ware_id: number
  /** Empty for goods without SKU. */
  prop_value_id: string
  stock_id: number
  position_id: number
}

/** A batch as the books have it, or as it was counted. What was never entered is absent. */
export interface CheckBatch {
  blocknumber?: string
  productdate?: Stamp
  expiredate?: Stamp
  provider_id?: number
  provider_name?: string
  quantity?: number | string
}

/** So much was counted of some goods at a place, and so much should be there. */
export interface CheckRow extends CheckRowKey {
  ware: Ware
  prop_value_name: string
  stock_name: string
  position_name: string
  stock_quantity: number
  stock_batch: CheckBatch[]
  /** A number, or the text in which it was typed. */
  quantity: number | string
  batch: CheckBatch[]
}

/** A stock check. Fields that only the server knows go back to it as they came. */
export interface CheckBill {
  /** 0 until the check is first saved. */
  id: number
  number: string
  billtype: number
  billstate: number
  createtime?: Stamp
  stock_id?: number
  stock?: Pick<Basic, 'name'>
  detail?: CheckRow[]
}

/** The packet that creates a check, or replaces it when it has a `billid`. */
export interface CheckPacket extends CheckBill {
  billid: number
  createtime: Stamp
  stock_id: number
  detail: CheckRow[]
}

/** A line of the store's stock list, to be counted. */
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
  /** The bills that finishing it has made. */
  result?: { id: number; number: string; billtype: number }[]
}

export interface CheckMethods {
  /** `billid` 0 asks for a new check, with its number. */
  getCheckEdit: Method<
    { billtype: number; billid: number; loadquantity: number },
    { bill: CheckBill }
  >
  kvsaSaveCheck: Method<CheckPacket, { bill_id: number; number: string }>
  /** Books what is missing and what was found beyond the books. */
  kvsaOverCheck: Method<{ billid: number }, Done>
}
