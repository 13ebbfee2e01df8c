import type { CheckRow } from '@/server/contract'
import type { Period } from '../../filter/period'

export type Counted = Pick<CheckRow, 'quantity' | 'batch'>

declare module '@/core/pages' {
  interface Pages {
    checkCenter: { param: { stock_id?: number; stock_name?: string } & Partial<Period> }
    /** A new stock check, or the one with this id. */
    stockCheck: { param: { check_bill_id?: number } }
    /** The goods of a store. All that is counted of them comes back. */
    fastCheckList: {
      param: { stock_id: number; stock_name: string; details: CheckRow[] }
      result: { details: CheckRow[] }
    }
    /** One ware, counted batch by batch. */
    fastCheckSku: {
      param: Pick<CheckRow, 'ware' | 'stock_quantity' | 'stock_batch'> & {
        check_quantity: Counted['quantity']
        check_batch: Counted['batch']
      }
      result: Counted
    }
  }
}
