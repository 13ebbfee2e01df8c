import { openPage } from '@/core/appDriver'
import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { ACCOUNT_TYPE_CASH_COUPON, ACCOUNT_TYPE_SAVE, DECIMAL_SUMTO } from '@/core/constants'
import type { Basic } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { Payment } from './BillState'
import { amountText } from './amountText'

/** The account types of payments by stored-value card and by cash coupon. */
export const voucherAccountTypes = {
  save: ACCOUNT_TYPE_SAVE,
  cash_coupon: ACCOUNT_TYPE_CASH_COUPON,
}

const paymentsOfType = (payment: Payment[], accounttype: number) =>
  payment.filter(({ account }) => S2I(account.accounttype) === accounttype)

export const hasVoucherPayment = (payment: Payment[]) =>
  Object.values(voucherAccountTypes).some((type) => paymentsOfType(payment, type).length)

/** Divides the payments by card and by coupon among the cards and coupons that the user has picked. */
function spreadPaymentOverVouchers({ payment, vouchers }: BaseBill) {
  for (const kind of ['save', 'cash_coupon'] as const) {
    const paidAmount = sumOfPayments(paymentsOfType(payment, voucherAccountTypes[kind]))
    spreadAmount(paidAmount, vouchers[kind])
  }
}

/**
 * Divides an amount among cards or coupons. Each pays at most what the user has chosen for it, except for the last one,
 * which pays the rest.
 */
function spreadAmount(amount: number, vouchers: { sumto: number; chosenAmount?: number }[]) {
  let amountLeft = amount
  for (const voucher of vouchers) {
    // `sumto` is overwritten below. The chosen amount is kept for the next change of the payment.
    voucher.chosenAmount ??= S2F(voucher.sumto)
    const isLast = voucher === vouchers.at(-1)
    voucher.sumto = isLast ? amountLeft : Math.min(voucher.chosenAmount, amountLeft)
    amountLeft = F2F(amountLeft - voucher.sumto, DECIMAL_SUMTO)
  }
}

const sumOfPayments = (payment: Payment[]) =>
  payment.reduce((sum, { sumto }) => sum + S2F(sumto), 0)

/**
 * Updates the payment after the bill has changed. A payment that the user has split over several accounts is kept. Any
 * other payment is read from the fields for its account and amount.
 */
export function calcPayment(bill: BaseBill) {
  const { paymentsumto } = bill.controls
  // If the user has not changed the full amount that was filled in, the payment follows the new total.
  const isStillFullPayment = paymentsumto.text === bill.fullPaymentText
  if (isStillFullPayment) fillFullPayment(bill)
  else bill.fullPaymentText = undefined
  const isSplit = bill.payment.length > 1
  if (!isSplit) bill.payment = paymentFromFields(bill)
  showPayment(bill)
}

function paymentFromFields(bill: BaseBill): Payment[] {
  if (!bill.has('payment')) return []
  const { controls, data } = bill
  const sumto = S2F(controls.paymentsumto.text)
  const account = controls.payment.value
  if (account) return [{ account, sumto }]
  if (sumto > 0) {
    const cashAccount = { id: data.plug!.ACCOUNT_CASH_ID, name: '现金' }
    return [{ account: cashAccount, sumto }]
  }
  return []
}

export function showPayment({ payment, controls }: BaseBill) {
  const singleAccount = payment.length === 1 ? (payment[0].account as Basic) : undefined
  controls.payment.value = singleAccount
  controls.payment.text = payment.length > 1 ? '现金银行多账户' : S2S(singleAccount?.name)
  controls.paymentsumto.text = amountText(sumOfPayments(payment))
}

/** Returns the caption of the button that fills in the full amount ("全额") or clears the amount ("清零"). */
export const payButtonCaption = ({ controls }: BaseBill) =>
  S2F(controls.paymentsumto.text) > 0 ? '清零' : '全额'

/** Fills in the full amount as payment. If there already is a payment, clears it instead. */
export function btnChangePayClick(bill: BaseBill) {
  if (!bill.canUse('paymentsumto')) return
  const { paymentsumto } = bill.controls
  if (S2F(paymentsumto.text) > 0) paymentsumto.text = ''
  else fillFullPayment(bill)
  bill.calcSumTo()
}

function fillFullPayment(bill: BaseBill) {
  const fullAmount = amountText(bill.totals.billsumto)
  bill.controls.paymentsumto.text = fullAmount
  bill.fullPaymentText = fullAmount
}

/** Opens a page on which the user can split the payment over several accounts. For a posted bill, it is read-only. */
export async function btnMultiPayClick(bill: BaseBill) {
  if (!bill.loaded) return
  const fullAmount = amountText(bill.totals.billsumto)
  const split = await openPage('multiAccountSelect', {
    billtype: bill.billtype,
    control_id: 'payment',
    payment: bill.payment,
    sumto: bill.totals.billsumto,
    readmode: !bill.editable,
  })
  if (!split) return
  bill.payment = split.data
  spreadPaymentOverVouchers(bill)
  // The total may have changed since the page was opened, e.g. because goods were still loading. If the user pays the
  // whole total from one account, `fullPaymentText` makes the payment follow the new total.
  const isSingleAccount = bill.payment.length === 1 && !hasVoucherPayment(bill.payment)
  bill.fullPaymentText = isSingleAccount ? fullAmount : undefined
  showPayment(bill)
  bill.calcSumTo()
}
