import { S2I } from '@/core/comDriver'
import type { Form } from '@/framework'
import {
  replacePendingPayment,
  storePendingPaymentId,
  payOnce,
  type OnlinePayment,
} from './openPayment'
import { findPayMethod } from './payMethods'

export {
  replacePendingPayment,
  payOnce,
  type OnlineAccount,
  type OnlinePayment,
  type Payable,
} from './openPayment'

/**
 * Lets the customer pay online, but not twice for the same purpose. Call it inside a command of the page, such as
 * `form.submit`.
 */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const { purpose, figures, create } = payment
  const payMethod = findPayMethod()
  if (!payMethod) return form.showTip('请在微信或手机应用中支付！')
  const send = () => replacePendingPayment(form, payment, create)
  const sentPayment = await payOnce(form, payment, { basedOn: figures, send })
  // If the page was closed, the customer may already have started another payment. Only one payment can be stored
  // as open, so this one must not replace it.
  if (!sentPayment || !form.isOpen) return
  const billid = S2I(sentPayment.result)
  storePendingPaymentId(purpose, billid)
  await payMethod({ ...payment, form, billid })
}
