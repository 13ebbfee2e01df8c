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
 * Lets the customer pay online, but not twice for the same order or top-up. Call it inside `form.submit`, which locks
 * the page while the payment is created and shows errors.
 */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const payMethod = findPayMethod()
  if (!payMethod) return form.showTip('请在微信或手机应用中支付！')
  const createdBill = await createPaymentBill(form, payment)
  // After leaving the page, the customer may already have started another payment. Its stored id must not be overwritten.
  if (!createdBill || !form.isOpen) return
  const billid = S2I(createdBill.result)
  storePendingPaymentId(payment.purpose, billid)
  await payMethod({ ...payment, form, billid })
}

/** Creates the payment on the server. Returns nothing if an earlier payment makes it unnecessary (see `payOnce`). */
function createPaymentBill(form: Form, payment: OnlinePayment) {
  const send = () => replacePendingPayment(form, payment, payment.create)
  return payOnce(form, payment, { basedOn: payment.figures, send })
}
