import type { Carrier, Delivery, OrderRow, FormattedPayment } from '@/bill'
import type { ClientLinker } from '@/core/session'
import type { Cart } from '@/data'
import type { BillRecord, CustomerBill } from '@/server/contract'
import type { OrderPageHandler } from './useOrderPage'

interface CustomerBillKey {
  billtype: number
  billid: number
}

declare module '@/core/pages' {
  interface Pages {
    /** What was put into the cart, or in mode `select` into another. */
    cartView: { param: { mode?: string; cart?: Cart } }
    billView: { param: CustomerBillKey }
    backView: { param: CustomerBillKey }
    /** These show the bill that they are given. */
    orderPayState: { param: { bill: CustomerBill } }
    orderOutCenter: { param: { bill: CustomerBill } }
    followJournal: { param: { bill: Pick<CustomerBill, 'log'> } }
    orderBackSelect: { param: { order_bill: Pick<CustomerBill, 'id' | 'detail'> } }
    /** Where an order is made of what is ticked in the cart; `outdated` when that may no longer hold. */
    orderCreate: { result: { outdated?: true } }
    /** Pays an order; with `show` right after that was made. */
    orderPay: { param: { billid: number; show?: boolean } }
    /** Says how an order was paid. */
    paymentDetails: { param: { bill: Pick<CustomerBill, 'billtype'>; paymode: string } }
    transferPay: object
    /** The customer's addresses; with `selectMode` a tap on one answers it. */
    addressList: {
      param: { selectMode?: true }
      result: { data: ClientLinker }
    }
    /** One of them; `unsure` when it was left after a try to save it that had no success. */
    addressEdit: {
      param: { addressid?: number }
      result: { unsure?: true }
    }
    followList: object
    plqBackList: object
    /** The goods of a bill, to be looked through. */
    goodsList: { form: { bill?: BillRecord } }
    plqOrderOut: {
      param: { handler: OrderPageHandler<{ checked?: OrderRow[]; out: Delivery[] }> }
    }
    plqOrderGather: {
      param: { handler: OrderPageHandler<{ gather?: { detail: FormattedPayment[] } }> }
    }
    /** What is left to ship of an order. */
    plqOrderStock: {
      param: { bill?: BillRecord; checked: OrderRow[] }
      form: { out?: Delivery[] }
    }
    /** Who carries a delivery. */
    inputMemo: {
      form: { number: string } & Partial<Carrier>
      result: { data: Carrier }
    }
    selectClientLinker: {
      param: { client_id: number }
      result: { data: ClientLinker[] }
    }
  }
}
