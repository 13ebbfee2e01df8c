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

/** Spreads the amounts paid by card and by coupon over the cards and coupons that the user has picked. */
function spreadPaymentOverVouchers({ payment, vouchers }: BaseBill) {
  for (const kind of ['save', 'cash_coupon'] as const) {
    const paidAmount = sumOfPayments(paymentsOfType(payment, voucherAccountTypes[kind]))
    spreadAmount(paidAmount, vouchers[kind])
  }
}

/** Divides an amount among cards or coupons. The last one pays the rest, the others at most their chosen amounts. */
function spreadAmount(amount: number, vouchers: { sumto: number; chosenAmount?: number }[]) {
  let amountLeft = amount
  for (const voucher of vouchers) {
    // `sumto` is overwritten below, but the chosen amount is needed again if the payment changes.
    voucher.chosenAmount ??= S2F(voucher.sumto)
    const paysTheRest = voucher === vouchers.at(-1)
    voucher.sumto = paysTheRest ? amountLeft : Math.min(voucher.chosenAmount, amountLeft)
    amountLeft = F2F(amountLeft - voucher.sumto, DECIMAL_SUMTO)
  }
}

const sumOfPayments = (payment: Payment[]) =>
  payment.reduce((sum, { sumto }) => sum + S2F(sumto), 0)

/** Updates the payment after a change of the bill. A payment that is split over several accounts stays unchanged. */
export function calcPayment(bill: BaseBill) {
  updateFullPayment(bill)
  const isSplit = bill.payment.length > 1
  if (!isSplit) bill.payment = paymentFromFields(bill)
  showPayment(bill)
}

/** If the payment field was filled with the full amount and not changed since, fills in the new total. */
function updateFullPayment(bill: BaseBill) {
  const wasChangedByUser = bill.controls.paymentsumto.text !== bill.fullPaymentText
  if (wasChangedByUser) bill.fullPaymentText = undefined
  else fillFullPayment(bill)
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

/** Whether there is nothing to pay yet: the bill has no rows and no amounts, and no goods are being loaded. */
const isEmpty = ({ hasRows, totals, form }: BaseBill) =>
  !hasRows && !totals.billsumto && !form.lookups.running.length

export function btnChangePayClick(bill: BaseBill) {
  if (!bill.canUse('paymentsumto')) return
  const hasPayment = S2F(bill.controls.paymentsumto.text) > 0
  if (hasPayment) clearPayment(bill)
  // On an empty bill, the payment field would stay empty. Nobody would notice that later goods count as paid.
  else if (isEmpty(bill)) return
  else fillFullPayment(bill)
  bill.calcSumTo()
}

function clearPayment(bill: BaseBill) {
  bill.controls.paymentsumto.text = ''
  bill.fullPaymentText = undefined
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
  // With `fullPaymentText`, `calcSumTo` adjusts a payment in full if the total has changed in the meantime.
  const isSingleAccount = bill.payment.length === 1 && !hasVoucherPayment(bill.payment)
  bill.fullPaymentText = isSingleAccount ? fullAmount : undefined
  showPayment(bill)
  bill.calcSumTo()
}
