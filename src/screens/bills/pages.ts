import type { Payment } from '@/bill'
import type { BillCard } from '@/server/contract'

declare module '@/core/pages' {
  interface Pages {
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
