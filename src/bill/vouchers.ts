import { runAction } from '@/actions'
import { S2F, S2I } from '@/core/comDriver'
import {
  ACTION_SELECT_CASH_COUPON,
  ACTION_SELECT_PREFER_COUPON,
  ACTION_SELECT_SAVE,
} from '@/core/constants'
import type { VoucherUses } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { amountText } from './amountText'
import { voucherAccountTypes, showPayment } from './payment'

/**
 * The kinds of cards and coupons: stored-value cards, cash coupons and discount coupons. `pickerAction` is the action
 * for picking them. `accountKey` is the setting with the id of their bookkeeping account.
 */
const voucherKinds = {
  save: { pickerAction: ACTION_SELECT_SAVE, accountKey: 'ACCOUNT_SAVE_ID' },
  cash_coupon: { pickerAction: ACTION_SELECT_CASH_COUPON, accountKey: 'ACCOUNT_CASH_COUPON_ID' },
  prefer_coupon: {
    pickerAction: ACTION_SELECT_PREFER_COUPON,
    accountKey: 'ACCOUNT_PREFER_COUPON_ID',
  },
} as const
type VoucherKind = keyof VoucherUses

/**
 * Lets the user pick cards or coupons for this bill. Then `applyChoice` updates the payment or the discount. At present,
 * the client has no pages for picking them, so nothing opens.
 */
async function pickVouchers(
  bill: BaseBill,
  kind: VoucherKind,
  applyChoice: (bill: BaseBill) => void,
) {
  if (!bill.editable) return bill.form.showTip('单据状态错误！')
  const { pickerAction, accountKey } = voucherKinds[kind]
  const { payment, totals, vouchers } = bill
  const plug = bill.data.plug!
  const chosen = await runAction(pickerAction, {
    modal: true,
    select: true,
    billsumto: totals.billsumto,
    payment,
    [kind]: vouchers[kind],
    ACCOUNT_CASH_ID: plug.ACCOUNT_CASH_ID,
    [accountKey]: plug[accountKey],
  })
  if (!chosen?.success) return
  Object.assign(vouchers, { [kind]: chosen[kind] ?? [] })
  applyChoice(bill)
}

/** Returns the sum that is paid with all cards or coupons of this kind. */
function usedAmount({ vouchers }: BaseBill, kind: VoucherKind) {
  const usedVouchers: { sumto: number }[] = vouchers[kind]
  return usedVouchers.reduce((sum, { sumto }) => sum + S2F(sumto), 0)
}

/** Updates the payment by card or coupon after the user has changed the selection. Other payments stay unchanged. */
function updateVoucherPayment(bill: BaseBill, kind: 'save' | 'cash_coupon', name: string) {
  const accounttype = voucherAccountTypes[kind]
  const otherPayments = bill.payment.filter(
    ({ account }) => S2I(account.accounttype) !== accounttype,
  )
  const sumto = usedAmount(bill, kind)
  const id = bill.data.plug![voucherKinds[kind].accountKey]
  const voucherPayment = { account: { id, name, accounttype }, sumto }
  bill.payment = sumto > 0 ? [...otherPayments, voucherPayment] : otherPayments
  bill.fullPaymentText = undefined
  showPayment(bill)
  bill.calcSumTo()
}
export const calcSavePay = (bill: BaseBill) => updateVoucherPayment(bill, 'save', '储值卡余额')
export const calcCashCouponPay = (bill: BaseBill) =>
  updateVoucherPayment(bill, 'cash_coupon', '代金券余额')

/**
 * Reduces the total by the discount coupons that the user has picked. If the bill has no field for coupons, their
 * amount replaces the discount in the field `prefersumto`.
 */
export function calcPreferCoupon(bill: BaseBill) {
  const field = bill.has('prefercouponsumto') ? 'prefercouponsumto' : 'prefersumto'
  if (bill.has(field)) bill.controls[field].text = amountText(usedAmount(bill, 'prefer_coupon'))
  bill.calcSumTo()
}

export const btnSaveClick = (bill: BaseBill) => pickVouchers(bill, 'save', calcSavePay)
export const btnCashCouponClick = (bill: BaseBill) =>
  pickVouchers(bill, 'cash_coupon', calcCashCouponPay)
export const btnPreferCouponClick = (bill: BaseBill) =>
  pickVouchers(bill, 'prefer_coupon', calcPreferCoupon)
