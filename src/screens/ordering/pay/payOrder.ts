import { replacePendingPayment, payGatherBill, type Payable } from '@/bridges/payment'
import { awaitOrFindResult } from '@/core/awaitOrFindResult'
import { F2F } from '@/core/comDriver'
import {
  ACCOUNT_TYPE_CLIENT_BALANCE,
  DECIMAL_SUMTO,
  EVENT_BILL_CHANGE,
  PLQ_GATHERMODE_ORDER,
  PLQ_PAYMODE_BALANCE,
} from '@/core/constants'
import { messageOf } from '@/core/http'
import { wereAmountsReduced } from '@/core/compareRecords'
import {
  COMMUNICATING,
  PAGE_CLOSED,
  type Command,
  type WithChangeCount,
  type Form,
} from '@/framework'
import { askSource, plqClientSaveGather, plqClientUpdateBillPayMode } from '@/server'
import type { ClientGather, OrderPayAction } from '@/server/contract'
import type { OnlinePayMethod } from './payMethods'

type Order = WithChangeCount<OrderPayAction['bill']>

/** Rounds the paid and due amounts to cents, as the server may send sums with rounding errors. */
export const withRoundedAmounts = <Bill extends Pick<Order, 'paysumto' | 'balancesumto'>>(
  bill: Bill,
): Bill => ({
  ...bill,
  paysumto: F2F(bill.paysumto, DECIMAL_SUMTO),
  balancesumto: F2F(bill.balancesumto, DECIMAL_SUMTO),
})

/** Identifies the order to pay. After the payment, `event` reloads the pages that show orders. */
export const createOrderPayable = (billid: number): Payable => ({
  purpose: `order${billid}`,
  event: EVENT_BILL_CHANGE,
})

export function balancePaymentCommand(form: Form, order: Order, sumto: number): Command<unknown> {
  const payment = { accounttype: ACCOUNT_TYPE_CLIENT_BALANCE, billsumto: sumto }
  const payFromBalance = () => createPayment(form, order, PLQ_PAYMODE_BALANCE, payment)
  const wasPaid = async () => {
    const { bill: latestOrder } = await askSource('orderpayaction', { billid: order.id })
    const dueBefore = order.balancesumto
    const dueNow = latestOrder.balancesumto
    // The payment was made if the amount due has dropped by exactly this sum.
    return wereAmountsReduced([sumto], [dueBefore], [dueNow])
  }
  return {
    basedOn: order,
    content: sumto,
    send: () => replacePendingPayment(form, createOrderPayable(order.id), payFromBalance),
    find: wasPaid,
  }
}

/**
 * The command for customers who pay later, e.g. on delivery. It only stores the payment method in the order. A retry
 * may store the method again, so there is no `find` to look for an earlier success.
 */
export const savePayModeCommand = (order: Order, mode: number): Command<unknown> => ({
  basedOn: order,
  send: () => savePayMode(order, mode),
})

/** Pays an order online. `onPaid` runs if the payment succeeds while the customer is still on the page. */
export function payOnline(
  form: Form,
  order: Order,
  { accounttype, mode }: OnlinePayMethod,
  sumto: number,
  onPaid: () => unknown,
) {
  const payment = { accounttype, billsumto: sumto, gathermode: PLQ_GATHERMODE_ORDER }
  return payGatherBill(form, {
    ...createOrderPayable(order.id),
    accounttype,
    order_id: order.id,
    basedOn: order,
    sumto,
    create: () => createPayment(form, order, mode, payment),
    paid: onPaid,
  })
}

/**
 * Stores the payment method in the order. If the response takes long, reads the order to see whether this has worked.
 */
function savePayMode({ id: billid, billtype }: Order, mode: number) {
  const request = plqClientUpdateBillPayMode(billid, `${mode}`)
  const isSaved = async () => {
    const latestOrder = await askSource('bill', { billtype, billid })
    return latestOrder.paymode === mode
  }
  return awaitOrFindResult<unknown>(request, isSaved)
}

/**
 * Stores the payment method in the order, then creates the payment on the server. If storing the method fails, shows
 * the error and creates the payment anyway. If the customer has left the page meanwhile, creates no payment.
 */
async function createPayment(
  form: Form,
  order: Order,
  mode: number,
  payment: Omit<ClientGather, 'order_id'>,
) {
  await savePayMode(order, mode).catch((error: Error) => {
    form.showError(messageOf(error))
    form.showLoading(COMMUNICATING)
  })
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  return plqClientSaveGather({ order_id: order.id, ...payment })
}
