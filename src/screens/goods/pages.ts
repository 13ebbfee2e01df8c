import type { Cart } from '@/data'
import type { BatchRow } from '@/server/contract'
import type { WareUnit } from '@/trade'
import type { Basket } from './basket'
import type { ChosenWare } from './skus'

/** Bill type, partner and store decide which prices and stock the goods are shown with. */
export interface GoodsTerms {
  billtype?: number
  orientation?: number
  client_id?: number
  stock_id?: number
}

export interface SkuQuantity {
  prop_value_id: string
  quantity: number
}

declare module '@/core/pages' {
  interface Pages {
    /** Goods by class, with a search. In mode `select` the page returns a cart with the picked goods. */
    search: {
      param: GoodsTerms & { mode?: 'select'; cart?: Cart }
      form: { searchStr?: string }
      result: { value: Cart }
    }
    /** The same list, to start a new bill. Its type is chosen on the page. */
    quickBill: { param: GoodsTerms & { cart?: Cart } }
    wareView: {
      param: GoodsTerms & { mode?: string; cart?: Basket }
      form: { wareid: number | string }
    }
    /** Asks for the quantity of each of several SKUs. */
    skuSelect: {
      form: Partial<WareUnit> & { ware: ChosenWare; skus: string[]; quantity: number }
      result: { data: SkuQuantity[] }
    }
    selectUnit: {
      param: { ware_id: number }
      form: { ware_name?: string }
      result: { data: WareUnit }
    }
    selectBatch: {
      param: {
        ware_id?: number
        prop_value_id: string
        stock_id: number
        position_id: number
      }
      form: { ware_name?: string; prop_value_name?: string }
      result: { data: BatchRow }
    }
  }
}
