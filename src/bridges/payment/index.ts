import { S2I } from '@/core/comDriver'
import type { Form } from '@/framework'
import {
  replacePendingPayment,
  storePendingPaymentId,
  payOnce,
  type OnlinePayment,
} from './pendingPayment'
import { findPayMethod } from './payMethods'

export {
  replacePendingPayment,
  payOnce,
  type OnlineAccount,
  type OnlinePayment,
  type Payable,
} from './pendingPayment'

/**
 * Lets the customer pay an order or top-up online. Call it inside `form.submit`, which locks the page while the payment
 * is created and shows errors.
 */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const payMethod = findPayMethod()
  if (!payMethod) return form.showTip('请在微信或手机应用中支付！')
  const createBill = () => replacePendingPayment(form, payment, payment.create)
  // `createdBill` is undefined if an earlier payment has succeeded or the customer prefers to wait for its result.
  const createdBill = await payOnce(form, payment, { basedOn: payment.basedOn, send: createBill })
  // If the customer has left the page, they may have started another payment, whose stored id must be kept.
  if (!createdBill || !form.isOpen) return
  const billid = S2I(createdBill.result)
  storePendingPaymentId(payment.purpose, billid)
  await payMethod({ ...payment, form, billid })
}
