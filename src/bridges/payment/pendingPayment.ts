/**
 * Online payments whose result is not known yet ("pending"). For each payment, the server has a payment bill. The
 * customer pays in WeChat or Alipay, and the server then marks the bill as paid. The client can miss this moment, so it
 * asks the server for the state of the bill. Until it knows the result, it remembers:
 *
 * - `pendingPaymentId` (stored): the latest payment bill for an order or top-up. The client checks this bill before the
 *   customer pays for the same order or top-up again.
 * - `isPossiblyPaid` (stored for 10 minutes): whether the customer may have paid a bill that the server still counts as
 *   unpaid. If so, the client asks before the customer pays again.
 * - `replacedPayments` (in memory): bills that the server cancels because the customer starts another payment or
 *   cancels the order. If such a bill was paid all the same, the customer gets a message.
 * - `watchedPayments` (in memory): bills whose state the client requests every 2 seconds, each with the page that
 *   closes when the result is known.
 */

import { waitUntilSignedIn, currentUserKey } from '@/core/awaitOrFindResult'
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
  markAsChanged,
  type Command,
  type WithChangeCount,
  type Form,
} from '@/framework'
import { getBillData } from '@/server'

/** The online payment service for each type of account. */
export const payTypes = {
  [ACCOUNT_TYPE_WEIXIN]: PAY_TYPE_WEIXIN,
  [ACCOUNT_TYPE_ALIPAY]: PAY_TYPE_ALIPAY,
}
export type OnlineAccount = keyof typeof payTypes

export interface Payable {
  /** Identifies what is paid, e.g. `order5` for order 5. There is only one pending payment for each purpose. */
  purpose: string
  /** The event that makes other pages reload their data after the payment. */
  event: number
}

/** An online payment by a customer, for an order or to top up a card or balance. */
export interface OnlinePayment extends Payable {
  accounttype: OnlineAccount
  sumto: number
  /** The order that is to be paid; missing for a top-up. */
  order_id?: number
  /**
   * The data that shows the amount due. If the customer has paid for the order in this client since the data was
   * loaded, no payment is created.
   */
  basedOn?: WithChangeCount
  /** Creates the payment bill on the server and returns its id. */
  create: () => Promise<number>
  /** Called after a successful payment if the customer is still on the page where the payment was started. */
  paid?: () => unknown
}

/** A payment with a bill on the server. `form` is the page that shows the payment's result. */
export interface MadePayment extends Payable, Pick<OnlinePayment, 'paid'> {
  billid: number
  form: Form
}
export type PendingPayment = OnlinePayment & MadePayment

const storageKeyOf = (purpose: string) => userStorageKey(`payment_${purpose}`)

const pendingPaymentId = (purpose: string) => S2I(getCookie(storageKeyOf(purpose)))

/** Stores the id of the pending payment bill. 0 deletes the stored id. */
export const storePendingPaymentId = (purpose: string, billid: number) =>
  setCookie(storageKeyOf(purpose), billid || null)

const possiblyPaidKey = (billid: number) => storageKeyOf(`maybe_${billid}`)
const isPossiblyPaid = (billid: number) => !!getCookie(possiblyPaidKey(billid))

/**
 * Remembers for 10 minutes that the customer may have paid this bill. The server may notice the payment minutes later.
 */
export const markAsPossiblyPaid = ({ billid }: MadePayment) =>
  setCookie(possiblyPaidKey(billid), true, { seconds: 600 })
/** Removes the mark of `markAsPossiblyPaid`. Call when it is known that the customer has not paid the bill. */
export const markAsUnpaid = ({ billid }: MadePayment) => setCookie(possiblyPaidKey(billid), null)

const replacedPayments = new Set<number>()
const watchedPayments = new Map<number, { payment: MadePayment; finished: Promise<void> }>()

/** The result of a payment; 'unknown' while the payment is pending. */
type PaymentResult = 'paid' | 'unpaid' | 'unknown'

async function loadResult(billid: number): Promise<PaymentResult> {
  const bill = await getBillData(billid)
  const state = S2I(bill?.billstate)
  if (state === BILL_STATE_OVER) return 'paid'
  if (state === BILL_STATE_CANCEL) return 'unpaid'
  return 'unknown'
}

/**
 * How long to wait for the state of a payment. While the customer is in the payment app, a request can get lost without
 * an error. Without this limit, the client would repeat the request much later.
 */
const STATE_TIMEOUT = 10_000

/** Like `loadResult`, but also returns 'unknown' if the request fails or takes too long. */
export const loadResultIfKnown = (billid: number): Promise<PaymentResult> =>
  withTimeout(loadResult(billid), STATE_TIMEOUT).then(
    (result) => result ?? 'unknown',
    () => 'unknown',
  )

/** Whether this is still the stored pending payment for its purpose. */
const isPending = ({ billid, purpose }: MadePayment) => pendingPaymentId(purpose) === billid

/** Whether `finishPayment` was already called for this payment, perhaps by another page or tab. */
const isFinished = (payment: MadePayment) =>
  !isPending(payment) && !replacedPayments.has(payment.billid)

function markAsFinished(payment: MadePayment) {
  replacedPayments.delete(payment.billid)
  if (isPending(payment)) storePendingPaymentId(payment.purpose, 0)
}

/** Shows the result of a payment, and closes the payment page. */
export function finishPayment(payment: MadePayment, result: 'paid' | 'unpaid') {
  const isReplaced = replacedPayments.has(payment.billid)
  markAsFinished(payment)
  if (result === 'unpaid') {
    // If the customer has since started another payment or cancelled the order, this failure needs no message.
    if (!isReplaced) closePaymentPage(payment, '支付失败')
    return
  }
  markAsChanged(payment.purpose)
  const wasOnTop = closePaymentPage(payment, isReplaced ? '上次支付已成功！' : '支付成功')
  if (wasOnTop && !isReplaced) payment.paid?.()
}

function closePaymentPage({ event, form }: MadePayment, message: string) {
  form.showTip(message)
  const wasOnTop = isOnTop(form)
  if (wasOnTop) {
    // If the page is still asking whether to pay again, this closes the question.
    dropQuestion()
    form.trueClose()
  }
  void lxapp.event.run(event)
  return wasOnTop
}

const CHECK_INTERVAL = 2000

/**
 * Requests the state of a payment every 2 seconds until the result is known, then shows it. The first request is sent
 * after `delay` milliseconds. Pauses while the customer is signed out.
 */
export function watchPayment(payment: MadePayment, delay = 0): Promise<void> {
  const { billid, form } = payment
  const watched = watchedPayments.get(billid)
  if (watched) {
    // If several pages wait for the same payment, only the latest page shows the result.
    const canShowResult = form.isOpen
    if (canShowResult) watched.payment = payment
    return watched.finished
  }

  const finished = checkUntilFinished(payment, delay).finally(() => watchedPayments.delete(billid))
  watchedPayments.set(billid, { payment, finished })
  return finished
}

async function checkUntilFinished(payment: MadePayment, delay: number) {
  const { billid } = payment
  const payer = currentUserKey()
  await sleep(delay)
  await waitUntilSignedIn(payer)
  while (!isFinished(payment)) {
    const result = await loadResultIfKnown(billid)
    // The customer may have signed out during the request. Nobody else may see the result.
    await waitUntilSignedIn(payer)
    if (result !== 'unknown' && !isFinished(payment))
      return finishPayment(watchedPayments.get(billid)!.payment, result)
    await sleep(CHECK_INTERVAL)
    await waitUntilSignedIn(payer)
  }
}

/**
 * Runs a command that pays for something, and returns its result. Returns nothing if an earlier payment for the same
 * purpose has succeeded, or if the customer waits for its result instead of paying again. The caller then shows no
 * message, because the customer already knows.
 */
export async function payOnce<Made>(form: Form, payable: Payable, command: Command<Made>) {
  if (!(await ensureNotYetPaid(form, payable))) return
  const result = await form.sendOnce({ target: payable.purpose, ...command })
  switch (result.outcome) {
    case 'done':
      return result
    case 'late':
      form.showTip('上次支付已成功！')
      break
    case 'unsure':
      // The customer was asked whether to pay again, and has declined.
      form.trueClose()
  }
  await lxapp.event.run(payable.event)
}

/**
 * Returns whether a new payment can start. If an earlier online payment for the same purpose has succeeded, tells the
 * customer and returns false. If the customer may have paid, but the result is unknown, asks whether to pay again.
 */
async function ensureNotYetPaid(form: Form, payable: Payable) {
  const billid = pendingPaymentId(payable.purpose)
  if (!billid) return true
  const result = await loadResult(billid).catch((error: unknown) => {
    // Without a response, the earlier payment may have succeeded. This error prevents a second payment.
    if (error instanceof NoAnswer) throw error
    // The server has refused the request: the earlier payment no longer exists, so it counts as unpaid.
    return 'unpaid'
  })
  const earlierPayment = { ...payable, form, billid }
  switch (result) {
    case 'unpaid':
      return true
    case 'unknown':
      return isPossiblyPaid(billid) ? await confirmPayingAgain(earlierPayment) : true
    case 'paid':
      showEarlierSuccess(earlierPayment)
      return false
  }
}

/** Tells the customer that an earlier payment has succeeded, unless another page or tab has already done so. */
function showEarlierSuccess(earlierPayment: MadePayment) {
  if (!isPending(earlierPayment)) return
  // Marking the payment as replaced makes `finishPayment` say that an earlier payment has succeeded.
  replacedPayments.add(earlierPayment.billid)
  finishPayment(earlierPayment, 'paid')
}

/**
 * Asks the customer whether to pay again. Returns false if the customer declines, or if the result of the earlier
 * payment arrives first.
 */
async function confirmPayingAgain(earlierPayment: MadePayment) {
  const { form } = earlierPayment
  // When the result arrives, `watchPayment` closes the question below.
  void watchPayment(earlierPayment, CHECK_INTERVAL)
  const paysAgain = await form.askDuringCommand('上次支付尚无结果，若已付款请稍候。是否重新支付？')
  return paysAgain && isPending(earlierPayment)
}

/**
 * Sends a command that makes the server cancel the pending online payment, e.g. because the customer cancels the order.
 * The customer may have paid just before, so the client still waits for the result of the old payment.
 */
export async function replacePendingPayment<Result>(
  form: Form,
  payable: Payable,
  sendCommand: () => Promise<Result>,
): Promise<Result> {
  const billid = pendingPaymentId(payable.purpose)
  // If an earlier command has replaced the payment, the payment stays replaced even if this command is refused.
  const isAlreadyReplaced = replacedPayments.has(billid)
  if (!billid || isAlreadyReplaced) return sendCommand()
  const payer = currentUserKey()
  replacedPayments.add(billid)
  try {
    return await sendCommand()
  } catch (error) {
    // A refused command has not cancelled the old payment, so the customer can still complete that payment.
    const isRefused = !(error instanceof NoAnswer)
    if (isRefused) replacedPayments.delete(billid)
    throw error
  } finally {
    if (replacedPayments.has(billid))
      void waitUntilSignedIn(payer).then(() => watchPayment({ ...payable, form, billid }))
  }
}
