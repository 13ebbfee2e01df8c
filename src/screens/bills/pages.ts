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

/** The records by which a list of bills can be filtered. */
type FilterField = 'client' | 'area' | 'stock' | 'position' | 'ware' | 'person' | 'branch'

interface BillListParam
  extends
    Partial<Record<`${FilterField}_id`, number>>,
    Partial<Record<`${FilterField}_name`, string>>,
    Partial<Period> {
  billtype?: number
}

declare module '@/core/pages' {
  /**
   * Edits the bill `billid`, or a new bill if `billid` is missing. With `load_cache`, the new bill starts with the
   * goods that the user has picked on another page.
   */
  interface Pages extends Record<
    BillPageName,
    { param: { billtype: number; billid?: number; load_cache?: boolean } }
  > {
    /**
     * The list of saved bills. With `BILL_STATE_DRAFT` as `billstate`, it shows only drafts; with `BILL_STATE_OVER`,
     * only bills that are no longer drafts. The list of customers' orders ignores `billstate`.
     */
    billList: { param: BillListParam; form: { billstate?: number } }
    /** Lets the user pick a kind of bill. */
    billSelect: { result: { data: { id: number; name: string } } }
    /** Splits a payment over several accounts. */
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
