/**
 * Online payments whose result is not known yet. Customers pay outside the client, which may learn the result late or
 * never. Only the payment bill on the server tells whether it was paid. Until then the state is kept in four places:
 *
 * - `pendingPaymentId` (stored): the latest payment bill for an order or top-up, until its result is known. Before
 *   anything else is paid for the same purpose, the server is asked about this bill.
 * - `isMaybePaid` (stored for 10 minutes): the customer may have paid this bill although it is still open on the
 *   server. Before they pay again, they are asked whether they want to.
 * - `replacedPayments` (in memory): bills that a later command replaces, for example another payment or a cancelled
 *   order. The server cancels them. The customer is only told if one was paid all the same.
 * - `watchedPayments` (in memory): bills that the server is asked about every 2 seconds, each with the page that closes
 *   when the result is known.
 */

import { waitUntilSignedIn, currentUserKey } from '@/core/awaitResult'
import { userStorageKey } from '@/core/appDriver'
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

/** The online payment service for each type of account. */
export const payTypes = {
  [ACCOUNT_TYPE_WEIXIN]: PAY_TYPE_WEIXIN,
  [ACCOUNT_TYPE_ALIPAY]: PAY_TYPE_ALIPAY,
}
export type OnlineAccount = keyof typeof payTypes

/** Something that can be paid online. */
export interface Payable {
  /** Identifies what is paid, for example an order. Only one payment for the same purpose can be open. */
  purpose: string
  /** The event that is raised when the payment has ended. */
  event: number
}

/** An online payment by a customer, for an order or to top up a card or balance. */
export interface OnlinePayment extends Payable {
  accounttype: OnlineAccount
  sumto: number
  /** The paid order, if the payment is for one. */
  order_id?: number
  /** The data from which the amount was chosen. If it is outdated, no payment is created. */
  figures?: Timestamped
  /** Creates the payment bill on the server and returns its id. */
  create: () => Promise<number>
  /** Called after a successful payment if the customer is still waiting on its page. */
  paid?: () => unknown
}

/** A payment bill that exists on the server, and the page that shows its result. */
export interface MadePayment extends Payable, Pick<OnlinePayment, 'paid'> {
  billid: number
  form: Form
}
export type PendingPayment = OnlinePayment & MadePayment

const storageKeyOf = (purpose: string) => userStorageKey(`payment_${purpose}`)

const pendingPaymentId = (purpose: string) => S2I(getCookie(storageKeyOf(purpose)))

/** Stores the id of the open payment bill. 0 deletes it. */
export const storePendingPaymentId = (purpose: string, billid: number) =>
  setCookie(storageKeyOf(purpose), billid || null)

const maybePaidKeyOf = (billid: number) => storageKeyOf(`maybe_${billid}`)
const isMaybePaid = (billid: number) => !!getCookie(maybePaidKeyOf(billid))

/** Remembers that an open payment may already have been paid. The server can learn of a payment minutes later. */
export const markMaybePaid = ({ billid }: MadePayment) =>
  setCookie(maybePaidKeyOf(billid), true, { seconds: 600 })
/** Undoes `markMaybePaid` when it turns out that nothing was paid. */
export const clearMaybePaid = ({ billid }: MadePayment) => setCookie(maybePaidKeyOf(billid), null)

const replacedPayments = new Set<number>()
const watchedPayments = new Map<number, { payment: MadePayment; end: Promise<void> }>()

/** Whether the server has received a payment. Returns undefined while the result is not known. */
async function wasPaid(billid: number): Promise<boolean | undefined> {
  const bill = await getBillData(billid)
  const state = S2I(bill?.billstate)
  if (state === BILL_STATE_OVER) return true
  if (state === BILL_STATE_CANCEL) return false
  return undefined
}

/**
 * How long to wait for the state of a payment. A request that runs while the customer is in the payment app can get lost
 * without an error.
 */
const STATE_TIMEOUT = 10_000

/** Like `wasPaid`, but also returns undefined if the request fails or takes too long. */
export const wasPaidIfKnown = (billid: number) =>
  withTimeout(wasPaid(billid), STATE_TIMEOUT).catch(() => undefined)

/** Shows the result of a payment and closes its page, unless the customer has already opened another page. */
export function finishPayment(payment: MadePayment, isPaid: boolean) {
  const { billid, event, form, purpose } = payment
  const isReplaced = replacedPayments.delete(billid)
  if (pendingPaymentId(purpose) === billid) storePendingPaymentId(purpose, 0)
  if (isPaid) noteChange(purpose)
  if (isReplaced && !isPaid) return
  // The replaced payment may have had another amount, so the message says that the last payment has succeeded.
  if (isReplaced) form.showTip('上次支付已成功！')
  else form.showTip(isPaid ? '支付成功' : '支付失败')
  const isPageOnTop = isOnTop(form)
  if (isPageOnTop) {
    // The page may be asking whether to pay again. This question is closed, because the result is known now.
    dropQuestion()
    form.trueClose()
  }
  void lxapp.event.run(event)
  if (isPageOnTop && isPaid && !isReplaced) payment.paid?.()
}

const CHECK_INTERVAL = 2000

/**
 * Checks a payment regularly until its result was shown. The first check is made after `delay` milliseconds. Pauses
 * while the customer is signed out.
 */
export function watchPayment(payment: MadePayment, delay = 0): Promise<void> {
  const { billid, form } = payment
  const watched = watchedPayments.get(billid)
  if (watched) {
    // The result is shown on the page that was opened last.
    if (form.isOpen) watched.payment = payment
    return watched.end
  }
  const end = checkUntilEnded(payment, delay).finally(() => watchedPayments.delete(billid))
  watchedPayments.set(billid, { payment, end })
  return end
}

async function checkUntilEnded({ billid, purpose }: MadePayment, delay: number) {
  const payer = currentUserKey()
  const isStillOpen = () => pendingPaymentId(purpose) === billid || replacedPayments.has(billid)
  let nextDelay = delay
  for (;;) {
    await sleep(nextDelay)
    await waitUntilSignedIn(payer)
    if (!isStillOpen()) return
    const isPaid = await wasPaidIfKnown(billid)
    await waitUntilSignedIn(payer)
    if (isPaid !== undefined && isStillOpen())
      return finishPayment(watchedPayments.get(billid)!.payment, isPaid)
    nextDelay = CHECK_INTERVAL
  }
}

/**
 * Runs a command that pays for something, and returns its result. Returns nothing if an earlier payment for the same
 * purpose has succeeded, or if it may have succeeded and the customer does not want to pay again. A message or question
 * has then told the customer about the earlier payment.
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
 * Whether an earlier online payment stops a new one. If the earlier payment has succeeded, this is shown. If it may
 * still succeed, the customer is asked whether to pay again.
 */
async function isStoppedByEarlierPayment(form: Form, payable: Payable) {
  const billid = pendingPaymentId(payable.purpose)
  if (!billid) return false
  const isPaid = await wasPaid(billid).catch((error: unknown) => {
    // Without a response, no new payment is created. If the server refuses the request, the earlier payment does not
    // exist.
    if (error instanceof NoAnswer) throw error
    return false
  })
  const earlierPayment = { ...payable, form, billid }
  const isResultUnknown = isPaid === undefined
  if (isResultUnknown) {
    if (!isMaybePaid(billid)) return false
    const paysAgain = await confirmPayingAgain(earlierPayment)
    return !paysAgain
  }
  if (!isPaid) return false

  const isAlreadyShown = pendingPaymentId(payable.purpose) !== billid
  if (!isAlreadyShown) {
    // Counting the payment as replaced makes the message say that the last payment has succeeded, not the present one.
    replacedPayments.add(billid)
    finishPayment(earlierPayment, isPaid)
  }
  return true
}

/**
 * Asks the customer whether to pay again. Returns false if the result of the earlier payment arrives before the customer
 * has decided.
 */
async function confirmPayingAgain(earlierPayment: MadePayment) {
  const { billid, form, purpose } = earlierPayment
  // When the result arrives, `finishPayment` closes the question below.
  void watchPayment(earlierPayment, CHECK_INTERVAL)
  const paysAgain = await form.askDuringCommand('上次支付尚无结果，若已付款请稍候。是否重新支付？')
  const isStillOpen = pendingPaymentId(purpose) === billid
  return paysAgain && isStillOpen
}

/**
 * Runs a command that also makes the server cancel an open payment for the same purpose, for example cancelling the
 * order. Afterwards the replaced payment is watched, because the customer may have paid it just before.
 */
export async function replacePendingPayment<Answer>(
  form: Form,
  payable: Payable,
  run: () => Promise<Answer>,
): Promise<Answer> {
  const billid = pendingPaymentId(payable.purpose)
  // After an earlier command has replaced the payment, nothing is left to do here. A failure of `run` must not undo it.
  if (!billid || replacedPayments.has(billid)) return run()
  const payer = currentUserKey()
  replacedPayments.add(billid)
  try {
    return await run()
  } catch (error) {
    // A refused command has not replaced the payment.
    if (!(error instanceof NoAnswer)) replacedPayments.delete(billid)
    throw error
  } finally {
    if (replacedPayments.has(billid))
      void waitUntilSignedIn(payer).then(() => watchPayment({ ...payable, form, billid }))
  }
}
