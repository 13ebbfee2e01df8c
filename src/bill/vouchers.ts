import { runAction } from '@/actions'
import { S2F, S2I } from '@/core/comDriver'
import {
  ACTION_SELECT_CASH_COUPON,
  ACTION_SELECT_PREFER_COUPON,
  ACTION_SELECT_SAVE,
} from '@/core/constants'
import type { VoucherUses } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { Payment } from './BillState'
import { amountText } from './amountText'
import { voucherAccountTypes, showPayment } from './payment'

/** For each kind of card or coupon: the action that opens its picker, and the name of the company's account for it. */
const voucherKinds = {
  save: [ACTION_SELECT_SAVE, 'ACCOUNT_SAVE_ID'],
  cash_coupon: [ACTION_SELECT_CASH_COUPON, 'ACCOUNT_CASH_COUPON_ID'],
  prefer_coupon: [ACTION_SELECT_PREFER_COUPON, 'ACCOUNT_PREFER_COUPON_ID'],
} as const
type VoucherKind = keyof VoucherUses

/** Creates a command that lets the user choose cards or coupons for this bill. */
const createVoucherPicker =
  (kind: VoucherKind, applyChoice: (bill: BaseBill) => void) => async (bill: BaseBill) => {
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

/** Creates a function that updates the payment by this kind of card or coupon to the amount that was chosen. */
const createVoucherPayment =
  (kind: keyof typeof voucherAccountTypes, name: string) => (bill: BaseBill) => {
    const accounttype = voucherAccountTypes[kind]
    const sumto = usedAmount(bill, kind)
    const others = bill.payment.filter(({ account }) => S2I(account.accounttype) !== accounttype)
    const id = bill.data.plug![voucherKinds[kind][1]]
    const own: Payment[] = sumto > 0 ? [{ account: { id, name, accounttype }, sumto }] : []
    bill.payment = [...others, ...own]
    bill.fullPaymentText = undefined
    showPayment(bill)
    bill.calcSumTo()
  }
export const calcSavePay = createVoucherPayment('save', '储值卡余额')
export const calcCashCouponPay = createVoucherPayment('cash_coupon', '代金券余额')

/** Discount coupons reduce the total. Their amount replaces a discount that was typed. */
export function calcPreferCoupon(bill: BaseBill) {
  const key = bill.has('prefercouponsumto') ? 'prefercouponsumto' : 'prefersumto'
  if (bill.has(key)) bill.controls[key].text = amountText(usedAmount(bill, 'prefer_coupon'))
  bill.calcSumTo()
}

export const btnSaveClick = createVoucherPicker('save', calcSavePay)
export const btnCashCouponClick = createVoucherPicker('cash_coupon', calcCashCouponPay)
export const btnPreferCouponClick = createVoucherPicker('prefer_coupon', calcPreferCoupon)
