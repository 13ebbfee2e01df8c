import type { Done, Method } from '@/core/protocol'
import type { Basic } from './basic'

/** Limits a request to one store, or to one position (such as a shelf) in it. */
interface StockLocation {
  stock_id?: number
  position_id?: number
}

/** Describes the bill for which goods are selected. The prices of the goods depend on this bill. */
export interface WareListParam {
  billtype?: number
  orientation?: number
  client_id?: number
  stock_id?: number
}

/** The type `unknown` stands for results that the client does not use yet. */
export interface WareMethods {
  /** Returns a ware with its units, SKUs, prices and stock. */
  getWareSelect: Method<WareListParam & { basic_id: number; tenant_app_id?: number }, Basic>
  getWareUnit: Method<{ ware_id: number }, unknown>
  getWareBarCodeList: Method<{ ware_ids: number[] }, unknown>
  getWareSkuList: Method<{ ware_id: number } & StockLocation, unknown>
  getWarePriceData: Method<
    { ware_id: number; prop_value_id: string; unitno: number } & StockLocation,
    unknown
  >
  setWarePriceData: Method<{ basics: unknown; value: unknown }, Done>
  setWarePriceBatch: Method<{ basics: unknown; list_param: unknown; price: unknown }, Done>
  getWarePriceList: Method<object, unknown>
  getWareInitList: Method<{ ware_id: number }, unknown>
  updateWareInit: Method<{ ware_id: number; stockware: unknown }, Done>
  getWareWarnList: Method<object, unknown>
  getWarnWareList: Method<object, unknown>
  setWareWarn: Method<
    { ware_id: number; prop_value_id: string; stock_id: number; warnup: number; warndown: number },
    Done
  >
}
