import type { CheckRow } from '@/server/contract'
import type { Period } from '../../filter/period'

export type Counted = Pick<CheckRow, 'quantity' | 'batch'>

declare module '@/core/pages' {
  interface Pages {
    checkCenter: { param: { stock_id?: number; stock_name?: string } & Partial<Period> }
    /** Edits the stock check `check_bill_id`, or a new one if `check_bill_id` is missing. */
    stockCheck: { param: { check_bill_id?: number } }
    /**
     * Lists the goods of a store for counting. Returns all rows of the stock check: those in `details`, and new ones.
     */
    fastCheckList: {
      param: { stock_id: number; stock_name: string; details: CheckRow[] }
      result: { details: CheckRow[] }
    }
    /** Counts each batch of one ware. */
    fastCheckSku: {
      param: Pick<CheckRow, 'ware' | 'stock_quantity' | 'stock_batch'> & {
        check_quantity: Counted['quantity']
        check_batch: Counted['batch']
      }
      result: Counted
    }
  }
}
