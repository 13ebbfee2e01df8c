import { NoAnswer } from '@/core/http'
import type { Form } from '@/framework'
import {
  endPayment,
  keepPayment,
  keptPayment,
  wasPaid,
  type OnlinePayment,
  type OpenPayment,
} from './openPayment'
import { findRoad } from './roads'

export type { OnlinePayment }

/**
 * Has a customer pay online, as a part of the page's command. Nothing is paid twice: an earlier payment of
 * the same thing is looked at first, and told when it was made after all: it may have been another amount.
 */
export async function payGatherBill(form: Form, payment: OnlinePayment) {
  const road = findRoad()
  if (!road) return form.showTip('请在微信或手机应用中支付！')

  const former = keptPayment(payment)
  if (former && (await wasPaidAfterAll(former)))
    return endPayment(
      { ...payment, form, billid: former, paid: undefined },
      true,
      '上次支付已成功！',
    )

  const made: OpenPayment = { ...payment, form, billid: await payment.create() }
  keepPayment(made, made.billid)
  await road(made)
}

/** A payment that the server refuses to tell of is none; without an answer nothing new is made. */
const wasPaidAfterAll = (billid: number) =>
  wasPaid(billid).catch((error: unknown) => {
    if (error instanceof NoAnswer) throw error
    return false
  })
