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

/** For each kind of card or coupon: the action that opens its picker, and the name of the company's account for it. */
const voucherKinds = {
  save: [ACTION_SELECT_SAVE, 'ACCOUNT_SAVE_ID'],
  cash_coupon: [ACTION_SELECT_CASH_COUPON, 'ACCOUNT_CASH_COUPON_ID'],
  prefer_coupon: [ACTION_SELECT_PREFER_COUPON, 'ACCOUNT_PREFER_COUPON_ID'],
} as const
type VoucherKind = keyof VoucherUses

/** Lets the user choose cards or coupons for this bill. */
async function pickVouchers(
  bill: BaseBill,
  kind: VoucherKind,
  applyChoice: (bill: BaseBill) => void,
) {
  if (!bill.editable) return bill.form.showTip('单据状态错误！')
  const [action, account] = voucherKinds[kind]
  const { payment, totals, vouchers } = bill
  const plug = bill.data.plug!
  const chosen = await runAction(action, {
    modal: true,
    select: true,
    billsumto: totals.billsumto,
    payment,
    [kind]: vouchers[kind],
    ACCOUNT_CASH_ID: plug.ACCOUNT_CASH_ID,
    [account]: plug[account],
  })
  if (!chosen?.success) return
  Object.assign(vouchers, { [kind]: chosen[kind] ?? [] })
  applyChoice(bill)
}

const usedAmount = ({ vouchers }: BaseBill, kind: VoucherKind) =>
  (vouchers[kind] as { sumto: number }[]).reduce((sum, use) => sum + S2F(use.sumto), 0)

/** Updates the payment by this kind of card or coupon to the amount that was chosen. */
function updateVoucherPayment(bill: BaseBill, kind: 'save' | 'cash_coupon', name: string) {
  const accounttype = voucherAccountTypes[kind]
  const payments = bill.payment.filter(({ account }) => S2I(account.accounttype) !== accounttype)
  const sumto = usedAmount(bill, kind)
  if (sumto > 0) {
    const accountKey = voucherKinds[kind][1]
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
