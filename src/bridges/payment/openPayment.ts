/**
 * Online payments whose result is not known yet. Customers pay outside the client, which may learn the result late or
 * never. Only the payment bill on the server tells whether it was paid. Until then the state is kept in four places:
 *
 * - `keptPayment` (stored): the latest payment bill for an order or top-up, until its result is known. Before anything
 *   else is paid for the same purpose, the server is asked about this bill.
 * - `maybePaid` (stored for 10 minutes): the customer may have paid this bill although the server still has it as open.
 *   Before they pay again they are asked whether they want to.
 * - `former` (in memory): bills that a later command replaces, for example another payment or a cancelled order. The
 *   server cancels them. The customer is only told if one was paid all the same.
 * - `followed` (in memory): bills that the server is asked about every 2 seconds, each with the page that closes when
 *   the result is known.
 */

import { waitUntilSignedIn, currentUserKey } from '@/core/awaitResult'
import { getCookieKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie, sleep } from '@/core/comDriver'
import {
  ACCOUNT_TYPE_ALIPAY,
  ACCOUNT_TYPE_WEIXIN,
  BILL_STATE_CANCEL,
  BILL_STATE_OVER,
  PAY_TYPE_ALIPAY,
  PAY_TYPE_WEIXIN,
} from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import {
  dropQuestion,
  isOnTop,
  noteChange,
  type Command,
  type Timestamped,
  type Form,
} from '@/framework'
import { getBillData } from '@/server'

/** The services that take money online, by the account that it goes to. */
export const payTypes = {
  [ACCOUNT_TYPE_WEIXIN]: PAY_TYPE_WEIXIN,
  [ACCOUNT_TYPE_ALIPAY]: PAY_TYPE_ALIPAY,
}
export type OnlineAccount = keyof typeof payTypes

/** What is paid online, and how the application hears of it. */
export interface Payable {
  /** What it is for. Of one thing a single payment is open at a time, and it is paid once. */
  purpose: string
  /** The application's event that tells of its end. */
  event: number
}

/** Money that a customer pays online: for an order, or to top something up. */
export interface OnlinePayment extends Payable {
  accounttype: OnlineAccount
  sumto: number
  /** The order that is paid. */
  order_id?: number
  /** What the amount was chosen from. */
  figures?: Timestamped
  /** Has the server make the payment bill and answers its id. */
  create: () => Promise<number>
  /** Where a success leads to, while the customer still waits for it. */
  paid?: () => unknown
}

/** A payment bill that the server has made, and the page that it concerns. */
export interface MadePayment extends Payable, Pick<OnlinePayment, 'paid'> {
  billid: number
  form: Form
}
export type OpenPayment = OnlinePayment & MadePayment

const storageKeyOf = (purpose: string) => `${getCookieKey()}payment_${purpose}`

const openPaymentId = (purpose: string) => S2I(getCookie(storageKeyOf(purpose)))

/** Remembers a payment bill, or with 0 none. */
export const storeOpenPayment = (purpose: string, billid: number) =>
  setCookie(storageKeyOf(purpose), billid || null)

const maybePaidKeyOf = (billid: number) => storageKeyOf(`maybe_${billid}`)
const maybePaid = (billid: number) => !!getCookie(maybePaidKeyOf(billid))

/** Notes that an open payment may have been made, or not any more: the server can hear of it minutes later. */
export const markMaybePaid = ({ billid }: MadePayment, mayBe = true) =>
  setCookie(maybePaidKeyOf(billid), mayBe || null, { seconds: 600 })

const replacedPayments = new Set<number>()
const watchedPayments = new Map<number, { payment: MadePayment; end: Promise<void> }>()

/** Whether a payment was made; undefined while that is open. Only the server's bill says so. */
async function wasPaid(billid: number): Promise<boolean | undefined> {
  const state = S2I((await getBillData(billid))?.billstate)
  return { [BILL_STATE_OVER]: true, [BILL_STATE_CANCEL]: false }[state]
}

/** While a phone comes back to the client from where one pays, an answer can be lost without a word. */
const STATE_TIMEOUT = 10_000

/** The same, for who asks again: without an answer in time it counts as open. */
export const wasPaidInTime = (billid: number) =>
  withTimeout(wasPaid(billid), STATE_TIMEOUT).catch(() => undefined)

/** Tells how a payment has ended. Its page closes, unless the customer has gone on to another. */
export function finishPayment(payment: MadePayment, paid: boolean) {
  const { billid, event, form, purpose } = payment
  const isReplaced = replacedPayments.delete(billid)
  if (openPaymentId(purpose) === billid) storeOpenPayment(purpose, 0)
  if (paid) noteChange(purpose)
  if (isReplaced && !paid) return
  // It may have been another amount than what is paid now.
  if (isReplaced) form.showTip('上次支付已成功！')
  else form.showTip(paid ? '支付成功' : '支付失败')
  const isPageOnTop = isOnTop(form)
  if (isPageOnTop) {
    // It may be asking whether to pay anew.
    dropQuestion()
    form.trueClose()
  }
  void lxapp.event.run(event)
  if (isPageOnTop && paid && !isReplaced) payment.paid?.()
}

const CHECK_INTERVAL = 2000

/** Asks after a payment until it has ended and that was told, as long as who pays is signed in. */
export function watchPayment(payment: MadePayment, wait = 0): Promise<void> {
  const { billid, form } = payment
  const watched = watchedPayments.get(billid)
  if (watched && form.isOpen) watched.payment = payment
  if (watched) return watched.end
  const end = checkUntilEnded(payment, wait).finally(() => watchedPayments.delete(billid))
  watchedPayments.set(billid, { payment, end })
  return end
}

async function checkUntilEnded({ billid, purpose }: MadePayment, wait: number) {
  const payer = currentUserKey()
  const isOpen = () => openPaymentId(purpose) === billid || replacedPayments.has(billid)
  for (;;) {
    await sleep(wait)
    await waitUntilSignedIn(payer)
    if (!isOpen()) return
    const paid = await wasPaidInTime(billid)
    await waitUntilSignedIn(payer)
    if (paid !== undefined && isOpen())
      return finishPayment(watchedPayments.get(billid)!.payment, paid)
    wait = CHECK_INTERVAL
  }
}

/**
 * Sends a command that pays for something and answers how it has ended. Where an earlier payment was made after all, or
 * may have been, that is told in its place.
 */
export async function payOnce<Made>(form: Form, payable: Payable, command: Command<Made>) {
  if (await isStoppedByEarlierPayment(form, payable)) return
  const result = await form.sendOnce({ target: payable.purpose, ...command })
  if (result.outcome === 'done') return result
  if (result.outcome === 'late') form.showTip('上次支付已成功！')
  else form.trueClose()
  await lxapp.event.run(payable.event)
}

/**
 * Whether an earlier online payment stops a new one: it was made after all, which is shown here, or it may have been
 * made and the customer declines to pay again.
 */
async function isStoppedByEarlierPayment(form: Form, payable: Payable) {
  const billid = openPaymentId(payable.purpose)
  if (!billid) return false
  const isPaid = await wasPaid(billid).catch((error: unknown) => {
    // Without an answer nothing new is made. A payment that the server refuses to tell of is none.
    if (error instanceof NoAnswer) throw error
    return false
  })
  if (isPaid === undefined && maybePaid(billid)) {
    // Its end takes the question away.
    void watchPayment({ ...payable, form, billid }, CHECK_INTERVAL)
    const isAnew = await form.askDuringCommand('上次支付尚无结果，若已付款请稍候。是否重新支付？')
    // It may have ended while that was asked.
    return !isAnew || openPaymentId(payable.purpose) !== billid
  }
  // It may have been told while it was asked after.
  if (isPaid && openPaymentId(payable.purpose) === billid) {
    // The message then names the last payment, not the present one.
    replacedPayments.add(billid)
    finishPayment({ ...payable, form, billid }, true)
  }
  return !!isPaid
}

/** Runs a command with which the server also ends an open payment of the same thing. */
export async function replaceOpenPayment<Answer>(
  form: Form,
  payable: Payable,
  run: () => Promise<Answer>,
): Promise<Answer> {
  const billid = openPaymentId(payable.purpose)
  // An earlier command may have ended it by now, whatever becomes of this one.
  if (!billid || replacedPayments.has(billid)) return run()
  const payer = currentUserKey()
  replacedPayments.add(billid)
  try {
    return await run()
  } catch (error) {
    // What was refused has ended nothing.
    if (!(error instanceof NoAnswer)) replacedPayments.delete(billid)
    throw error
  } finally {
    // It may have been paid in the last moment.
    if (replacedPayments.has(billid))
      void waitUntilSignedIn(payer).then(() => watchPayment({ ...payable, form, billid }))
  }
}
