import type { Form } from '@/framework'
import {
  endingPayment,
  endLostPayment,
  keepPayment,
  tellPaidBefore,
  type OnlinePayment,
} from './openPayment'
import { findRoad } from './roads'

export {
  endingPayment,
  endLostPayment,
  tellPaidBefore,
  type OnlineAccount,
  type OnlinePayment,
  type Payable,
} from './openPayment'

/** Has a customer pay online, as a part of the page's command. Nothing is paid twice. */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const road = findRoad()
  if (!road) return form.showTip('请在微信或手机应用中支付！')
  if (await tellPaidBefore(form, payment)) return
  const ended = await form.sendOnce({
    about: payment.purpose,
    figures: payment.figures,
    send: () => endingPayment(form, payment, payment.create),
  })
  if (ended.outcome !== 'done') return endLostPayment(form, payment, ended.outcome)
  // Who has left can't pay it, and may have begun another meanwhile: that is the one to be told of.
  if (!form.isOpen) return
  const billid = ended.made
  keepPayment(payment.purpose, billid)
  await road({ ...payment, form, billid })
}
