import type { Payment } from '@/bill'
import type { BillCard } from '@/server/contract'
import type { Period } from '../filter/period'

type BillPageName =
  | 'billSale'
  | 'billSaleBack'
  | 'billPlqOrder'
  | 'billPlqOut'
  | 'billBuy'
  | 'billBuyBack'
  | 'billLose'
  | 'billGet'
  | 'billAllot'
  | 'billCardChange'
  | 'billGather'
  | 'billRecharge'
  | 'billPay'
  | 'billExpense'
  | 'billIncome'

/** By what a list of bills can be narrowed. */
type FilterField = 'client' | 'area' | 'stock' | 'position' | 'ware' | 'person' | 'branch'

interface BillListParam
  extends
    Partial<Record<`${FilterField}_id`, number>>,
    Partial<Record<`${FilterField}_name`, string>>,
    Partial<Period> {
  billtype?: number
}

declare module '@/core/pages' {
  /** A new bill, or the one with this id; with `load_cache` of what was collected for its kind. */
  interface Pages extends Record<
    BillPageName,
    { param: { billtype: number; billid?: number; load_cache?: boolean } }
  > {
    /** Saved bills: those of a state, or all. */
    billList: { param: BillListParam; form: { billstate?: number } }
    /** One of all kinds of bills. */
    billSelect: { result: { data: { id: number; name: string } } }
    /** A payment, split over several accounts. */
    multiAccountSelect: {
      param: {
        billtype: number
        control_id: string
        payment: Payment[]
        sumto: number
        readmode: boolean
      }
      result: { data: Payment[] }
    }
    billCardShow: { param: { card: BillCard } }
  }
}
