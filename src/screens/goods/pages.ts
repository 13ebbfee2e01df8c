import type { Cart } from '@/data'
import type { BatchRow } from '@/server/contract'
import type { WareUnit } from '@/trade'
import type { Basket } from './basket'
import type { ChosenWare } from './skus'

/** What the prices and the stock of goods depend on, e.g. the customer and the store. */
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
    /**
     * A list of goods with categories and a search. In mode 'select', it returns a cart with the picked goods. Without
     * a mode, the picked goods go into the customer's cart.
     */
    search: {
      param: GoodsTerms & { mode?: 'select'; cart?: Cart }
      form: { searchStr?: string }
      result: { value: Cart }
    }
    /** Like the page `search`, but the picked goods become a new bill. The user chooses its type on the page. */
    quickBill: { param: GoodsTerms & { cart?: Cart } }
    wareView: {
      param: GoodsTerms & { mode?: string; cart?: Basket }
      /** If `searchStr` is the barcode of a unit, this unit is selected. */
      form: { wareid: number | string; searchStr?: string }
    }
    /** Asks for the quantity of each SKU in `skus`. Each starts with `quantity`. */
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
