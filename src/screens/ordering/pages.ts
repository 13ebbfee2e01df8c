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
    /** The user's cart or, in mode `select`, the given one. */
    cartView: { param: { mode?: string; cart?: Cart } }
    billView: { param: CustomerBillKey }
    backView: { param: CustomerBillKey }
    /** These pages show the given bill without loading it. */
    orderPayState: { param: { bill: CustomerBill } }
    orderOutCenter: { param: { bill: CustomerBill } }
    followJournal: { param: { bill: Pick<CustomerBill, 'log'> } }
    orderBackSelect: { param: { order_bill: Pick<CustomerBill, 'id' | 'detail'> } }
    /** Orders the ticked goods of the cart. Closes with `outdated` if the cart page has to reload. */
    orderCreate: { result: { outdated?: true } }
    /** Pays an order. `show` is set when the page opens right after ordering. */
    orderPay: { param: { billid: number; show?: boolean } }
    /** Shows how an order was paid. */
    paymentDetails: { param: { bill: Pick<CustomerBill, 'billtype'>; paymode: string } }
    transferPay: object
    /** The customer's addresses. With `selectMode`, a tap on an address returns it. */
    addressList: {
      param: { selectMode?: true }
      result: { data: ClientLinker }
    }
    /**
     * Adds an address, or edits one. Closes with `unsure` if a save was attempted and may or may not have succeeded.
     */
    addressEdit: {
      param: { addressid?: number }
      result: { unsure?: true }
    }
    followList: object
    plqBackList: object
    /** The goods of a bill, read-only. */
    goodsList: { form: { bill?: BillRecord } }
    plqOrderOut: {
      param: { handler: OrderPageHandler<{ checked?: OrderRow[]; out: Delivery[] }> }
    }
    plqOrderGather: {
      param: { handler: OrderPageHandler<{ gather?: { detail: FormattedPayment[] } }> }
    }
    /** Ships remaining goods of an order. */
    plqOrderStock: {
      param: { bill?: BillRecord; checked: OrderRow[] }
      form: { out?: Delivery[] }
    }
    /** Asks for the courier company and the tracking number of a delivery. */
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
