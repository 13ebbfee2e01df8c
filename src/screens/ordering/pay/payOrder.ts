import { endingPayment, payGatherBill, type Payable } from '@/bridges/payment'
import { answerOf } from '@/core/answerOf'
import {
  ACCOUNT_TYPE_CLIENT_BALANCE,
  EVENT_BILL_CHANGE,
  PLQ_GATHERMODE_ORDER,
  PLQ_PAYMODE_BALANCE,
} from '@/core/constants'
import { wordsOf } from '@/core/http'
import { shrunkBy } from '@/core/says'
import { PAGE_CLOSED, PLEASE_WAIT, type Command, type Form } from '@/framework'
import { askSource, plqClientSaveGather, plqClientUpdateBillPayMode } from '@/server'
import type { OrderPayAction } from '@/server/contract'
import type { OnlineWay } from './payWays'

type Order = OrderPayAction['bill']

/** An order, as something that is paid once. */
export const payableOrder = (billid: number): Payable => ({
  purpose: `order${billid}`,
  event: EVENT_BILL_CHANGE,
})

/** A payment out of the balance. */
export function balancePayment(form: Form, order: Order, sumto: number): Command<unknown> {
  const { id: order_id, balancesumto } = order
  const payable = payableOrder(order_id)
  const payment = { accounttype: ACCOUNT_TYPE_CLIENT_BALANCE, order_id, billsumto: sumto }
  return {
    figures: order,
    sent: sumto,
    async send() {
      await noteFirst(form, order, PLQ_PAYMODE_BALANCE)
      return endingPayment(form, payable, () => plqClientSaveGather(payment))
    },
    async find() {
      const { bill } = await askSource('orderpayaction', { billid: order_id })
      return shrunkBy([sumto], [balancesumto], [bill.balancesumto])
    },
  }
}

/** Only tells how the order will be paid, unless a payment was made before whose answer was lost. */
export const laterPayment = (order: Order, mode: number): Command<unknown> => ({
  figures: order,
  send: () => noteMode(order, mode),
})

/** Has an order paid online; `paid` follows a success. */
export function payOnline(
  form: Form,
  order: Order,
  { accounttype, mode }: OnlineWay,
  sumto: number,
  paid: () => unknown,
) {
  const payment = { accounttype, order_id: order.id }
  return payGatherBill(form, {
    ...payableOrder(order.id),
    ...payment,
    figures: order,
    sumto,
    async create() {
      await noteFirst(form, order, mode)
      return plqClientSaveGather({ ...payment, billsumto: sumto, gathermode: PLQ_GATHERMODE_ORDER })
    },
    paid,
  })
}

/** Tells the shop how an order is paid; once too often does no harm. */
const noteMode = ({ id: billid, billtype }: Order, mode: number) =>
  answerOf<unknown>(
    plqClientUpdateBillPayMode(billid, `${mode}`),
    async () => (await askSource('bill', { billtype, billid })).paymode === mode,
  )

/** The same before a payment, which goes on without it, but not once the customer has left. */
async function noteFirst(form: Form, order: Order, mode: number) {
  await noteMode(order, mode).catch((error: Error) => {
    form.showError(wordsOf(error))
    form.showLoading(PLEASE_WAIT)
  })
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
}
