import { S2I } from '@/core/comDriver'
import type { Form } from '@/framework'
import { replaceOpenPayment, storeOpenPayment, payOnce, type OnlinePayment } from './openPayment'
import { findPayMethod } from './payMethods'

export {
  replaceOpenPayment,
  payOnce,
  type OnlineAccount,
  type OnlinePayment,
  type Payable,
} from './openPayment'

/** Has a customer pay online, as a part of the page's command. Nothing is paid twice. */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const { purpose, figures, create } = payment
  const payMethod = findPayMethod()
  if (!payMethod) return form.showTip('请在微信或手机应用中支付！')
  const send = () => replaceOpenPayment(form, payment, create)
  const sentPayment = await payOnce(form, payment, { basedOn: figures, send })
  // Who has left can't pay it, and may have begun another meanwhile: that is the one to be told of.
  if (!sentPayment || !form.isOpen) return
  const billid = S2I(sentPayment.result)
  storeOpenPayment(purpose, billid)
  await payMethod({ ...payment, form, billid })
}
