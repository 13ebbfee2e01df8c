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
    /** Shows the customer's own cart or, in mode `select`, the given `cart`. */
    cartView: { param: { mode?: string; cart?: Cart } }
    billView: { param: CustomerBillKey }
    backView: { param: CustomerBillKey }
    /** `orderPayState` to `orderBackSelect` show the loaded bill of the page that opens them. */
    orderPayState: { param: { bill: CustomerBill } }
    orderOutCenter: { param: { bill: CustomerBill } }
    followJournal: { param: { bill: Pick<CustomerBill, 'log'> } }
    orderBackSelect: { param: { order_bill: Pick<CustomerBill, 'id' | 'detail'> } }
    /** Orders the ticked goods of the cart. With `outdated` in the result, the cart page has to reload. */
    orderCreate: { result: { outdated?: true } }
    /** Pays an order. With `show`, the page also says that the order was placed. */
    orderPay: { param: { billid: number; show?: boolean } }
    /** Shown after a payment, or after the choice to pay later. Names the payment method. */
    paymentDetails: { param: { bill: Pick<CustomerBill, 'billtype'>; paymode: string } }
    transferPay: object
    /** The customer's addresses. With `selectMode`, a tap on an address closes the page and returns the address. */
    addressList: {
      param: { selectMode?: true }
      result: { data: ClientLinker }
    }
    /**
     * Edits the address with this id, or adds one if there is no id. `unsure` in the result means that a save has
     * failed, e.g. because no response has arrived. The address may have been saved all the same.
     */
    addressEdit: {
      param: { addressid?: number }
      result: { unsure?: true }
    }
    followList: object
    plqBackList: object
    /** The goods of a bill, read-only. */
    goodsList: { form: { bill?: { detail?: object[] } } }
    plqOrderOut: {
      param: { handler: OrderPageHandler<{ checked?: OrderRow[]; out: Delivery[] }> }
    }
    plqOrderGather: {
      param: { handler: OrderPageHandler<{ gather?: { detail: FormattedPayment[] } }> }
    }
    /** Ships the goods of an order that are still to be shipped (`checked`). The user can choose a part of them. */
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
