import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, RETIAL_DECIMAL_MODE_CUT, RETIAL_DECIMAL_MODE_FAIL } from '@/core/constants'
import type { BillPlug } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { BillKey } from './billKeys'

const discountKeys: BillKey[] = ['cutsumto', 'discount', 'discountsumto', 'prefercouponsumto']

/** Updates the discount fields of the bill. The discount amount is calculated from the discount in percent. */
export const calcPreferSumTo = (bill: BaseBill) =>
  updateDiscountFields(bill, discountFromPercentage)

/** Updates the discount fields after the user has typed the discount amount. The percentage is calculated from it. */
export const calcDiscount = (bill: BaseBill) => updateDiscountFields(bill, discountFromAmount)

/** The discount of the whole bill. The user can type it in percent or as an amount. */
interface Discount {
  /** The percentage that remains to be paid: 90 means 10 % off, and 100 means no discount. */
  percentToPay: number
  amount: number
}

function updateDiscountFields(
  bill: BaseBill,
  calcBothFields: (bill: BaseBill, fullAmount: number) => Discount,
) {
  if (!discountKeys.some((key) => bill.has(key))) return
  const { waresumto, taxation } = bill.totals
  const fullAmount = waresumto + taxation + bill.amount('chargesumto')
  const hasBothFields = bill.has('discount') && bill.has('discountsumto')
  const discount = hasBothFields
    ? calcBothFields(bill, fullAmount)
    : { percentToPay: 100, amount: bill.amount('discountsumto') }
  const couponDiscount = bill.amount('prefercouponsumto')
  const amountToPay = fullAmount - discount.amount - couponDiscount
  const roundingDiscount = bill.has('cutsumto') ? calcCutSumTo(amountToPay, bill.data.plug) : 0

  const newValues = {
    cutsumto: roundingDiscount,
    discount: discount.percentToPay,
    discountsumto: discount.amount,
    prefercouponsumto: couponDiscount,
    prefersumto: roundingDiscount + discount.amount + couponDiscount,
  }
  for (const [key, value] of Object.entries(newValues) as [BillKey, number][])
    if (bill.has(key)) bill.controls[key].text = String(F2F(value, DECIMAL_SUMTO))
}

function discountFromAmount(bill: BaseBill, fullAmount: number): Discount {
  const amount = bill.amount('discountsumto')
  const amountToPay = fullAmount - amount
  const percentToPay = fullAmount ? (amountToPay * 100) / fullAmount : 100
  return { percentToPay, amount }
}

function discountFromPercentage(bill: BaseBill, fullAmount: number): Discount {
  const percentToPay = bill.amount('discount')
  const percentOff = 100 - percentToPay
  return { percentToPay, amount: (fullAmount * percentOff) / 100 }
}

/** Returns the amount that rounding takes off. A setting of the company determines how retail sales are rounded. */
export const calcCutSumTo = (sumto: number, plug?: Partial<BillPlug>) =>
  sumto - roundForRetail(sumto, plug)

function roundForRetail(sumto: number, plug?: Partial<BillPlug>): number {
  const mode = S2I(plug?.retail_decimal_mode)
  const roundsDown = mode === RETIAL_DECIMAL_MODE_CUT
  const roundsToNearest = mode === RETIAL_DECIMAL_MODE_FAIL
  const decimals = Math.max(S2I(plug?.retail_cut_mode), 0)
  if (roundsDown) return roundDown(sumto, decimals)
  if (roundsToNearest) return F2F(sumto, decimals)
  return sumto
}

function roundDown(amount: number, decimals: number) {
  const factor = 10 ** decimals
  // 1.15 * 100 is 114.99999999999999 in floating point, which would be cut to 114.
  const withoutFloatError = F2F(amount * factor, 6)
  return Math.floor(withoutFloatError) / factor
}
