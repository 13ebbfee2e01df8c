import { S2I } from '@/core/comDriver'
import type { Form } from '@/framework'
import { endingPayment, keepPayment, payOnce, type OnlinePayment } from './openPayment'
import { findRoad } from './roads'

export {
  endingPayment,
  payOnce,
  type OnlineAccount,
  type OnlinePayment,
  type Payable,
} from './openPayment'

/** Has a customer pay online, as a part of the page's command. Nothing is paid twice. */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const { purpose, figures, create } = payment
  const road = findRoad()
  if (!road) return form.showTip('请在微信或手机应用中支付！')
  const send = () => endingPayment(form, payment, create)
  const paying = await payOnce(form, payment, { figures, send })
  // Who has left can't pay it, and may have begun another meanwhile: that is the one to be told of.
  if (!paying || !form.isOpen) return
  const billid = S2I(paying.made)
  keepPayment(purpose, billid)
  await road({ ...payment, form, billid })
}
