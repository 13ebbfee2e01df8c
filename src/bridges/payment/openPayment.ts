import { getCookieKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie, sleep } from '@/core/comDriver'
import { BILL_STATE_CANCEL, BILL_STATE_OVER } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { isOnTop, type Form } from '@/framework'
import { getBillData } from '@/server'

/** Money that a customer pays online: for an order, or to top something up. */
export interface OnlinePayment {
  /** What it is for. Of one thing a single payment is open at a time, and it is paid once. */
  purpose: string
  accounttype: number
  sumto: number
  /** The order that is paid. */
  order_id?: number
  /** Has the server make the payment bill and answers its id. */
  create: () => Promise<number>
  /** The application's event that tells of its end. */
  event: number
  /** Where a success leads to, while the customer still waits for it. */
  paid?: () => unknown
}

/** A payment bill that the server has made, and the page that it was made on. */
export interface OpenPayment extends OnlinePayment {
  billid: number
  form: Form
}

const placeOf = ({ purpose }: OnlinePayment) => `${getCookieKey()}payment_${purpose}`
/** For devices that keep nothing. */
const kept = new Map<string, number>()

/** The payment bill whose end the customer has not been told of; it outlives the client. */
export function keptPayment(payment: OnlinePayment): number {
  const place = placeOf(payment)
  return S2I(getCookie(place)) || (kept.get(place) ?? 0)
}

/** Remembers a payment bill, or with 0 none. */
export function keepPayment(payment: OnlinePayment, billid: number) {
  const place = placeOf(payment)
  kept.set(place, billid)
  setCookie(place, billid || null)
}

/** Whether a payment was made; undefined while that is open. Only the server's bill says so. */
export async function wasPaid(billid: number): Promise<boolean | undefined> {
  const state = S2I((await getBillData(billid))?.billstate)
  return { [BILL_STATE_OVER]: true, [BILL_STATE_CANCEL]: false }[state]
}

/** Tells how a payment has ended. Its page closes, unless the customer has gone on to another. */
export function endPayment(
  payment: OpenPayment,
  paid: boolean,
  told = paid ? '支付成功' : '支付失败',
) {
  const { form, event } = payment
  keepPayment(payment, 0)
  form.showTip(told)
  const awaited = isOnTop(form)
  if (awaited) form.trueClose()
  void lxapp.event.run(event)
  if (awaited && paid) payment.paid?.()
}

const AGAIN = 2000

/** Asks after a payment until it has ended, another has taken its place, or the customer signs out. */
export async function followPayment(payment: OpenPayment, wait = 0) {
  const place = placeOf(payment)
  for (;;) {
    await sleep(wait)
    const isOpen = () => place === placeOf(payment) && keptPayment(payment) === payment.billid
    if (!isOpen()) return
    // Without an answer it is asked after again.
    const paid = await wasPaid(payment.billid).catch(() => undefined)
    if (paid !== undefined && isOpen()) return endPayment(payment, paid)
    wait = AGAIN
  }
}
