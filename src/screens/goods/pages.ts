import type { Cart } from '@/data'
import type { BatchRow } from '@/server/contract'
import type { WareUnit } from '@/trade'
import type { Basket } from './basket'
import type { ChosenWare } from './skus'

/** Whose prices and stock goods are shown with. */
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
    /** The goods by class and search. In mode `select` they are put into a cart that comes back. */
    search: {
      param: GoodsTerms & { mode?: 'select'; cart?: Cart }
      form: { searchStr?: string }
      result: { value: Cart }
    }
    /** The same for a new bill of a kind that is chosen there. */
    quickBill: { param: GoodsTerms & { cart?: Cart } }
    wareView: {
      param: GoodsTerms & { mode?: string; cart?: Basket }
      form: { wareid: number | string }
    }
    /** SKUs that were chosen together, each to get a quantity of its own. */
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
