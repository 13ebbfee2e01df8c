import type { CheckRow } from '@/server/contract'

export type Counted = Pick<CheckRow, 'quantity' | 'batch'>

declare module '@/core/pages' {
  interface Pages {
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
