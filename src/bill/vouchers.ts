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
 * The kinds of cards and coupons: stored-value cards, cash coupons and discount coupons. Each has an action that opens
 * its picker. `accountKey` is the field of `plug` with the id of the company's account for this kind.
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

/** Lets the user choose cards or coupons for this bill. */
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

/** The sum that is paid with all cards or coupons of this kind. */
function usedAmount({ vouchers }: BaseBill, kind: VoucherKind) {
  const usedVouchers: { sumto: number }[] = vouchers[kind]
  return usedVouchers.reduce((sum, { sumto }) => sum + S2F(sumto), 0)
}

/** Replaces the payment by this kind of card or coupon. The new amount is the sum that the user has chosen. */
function updateVoucherPayment(bill: BaseBill, kind: 'save' | 'cash_coupon', name: string) {
  const accounttype = voucherAccountTypes[kind]
  const payments = bill.payment.filter(({ account }) => S2I(account.accounttype) !== accounttype)
  const sumto = usedAmount(bill, kind)
  if (sumto > 0) {
    const { accountKey } = voucherKinds[kind]
    const id = bill.data.plug![accountKey]
    payments.push({ account: { id, name, accounttype }, sumto })
  }
  bill.payment = payments
  bill.fullPaymentText = undefined
  showPayment(bill)
  bill.calcSumTo()
}
export const calcSavePay = (bill: BaseBill) => updateVoucherPayment(bill, 'save', '储值卡余额')
export const calcCashCouponPay = (bill: BaseBill) =>
  updateVoucherPayment(bill, 'cash_coupon', '代金券余额')

/** Discount coupons reduce the total. Their amount replaces a discount that was typed. */
export function calcPreferCoupon(bill: BaseBill) {
  const key = bill.has('prefercouponsumto') ? 'prefercouponsumto' : 'prefersumto'
  if (bill.has(key)) bill.controls[key].text = amountText(usedAmount(bill, 'prefer_coupon'))
  bill.calcSumTo()
}

export const btnSaveClick = (bill: BaseBill) => pickVouchers(bill, 'save', calcSavePay)
export const btnCashCouponClick = (bill: BaseBill) =>
  pickVouchers(bill, 'cash_coupon', calcCashCouponPay)
export const btnPreferCouponClick = (bill: BaseBill) =>
  pickVouchers(bill, 'prefer_coupon', calcPreferCoupon)
