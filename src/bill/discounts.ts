import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, RETIAL_DECIMAL_MODE_CUT, RETIAL_DECIMAL_MODE_FAIL } from '@/core/constants'
import type { BillPlug } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { BillKey } from './billKeys'

const discountKeys: BillKey[] = ['cutsumto', 'discount', 'discountsumto', 'prefercouponsumto']

/** Updates the discounts of the whole bill. The discount amount is calculated from the percentage. */
export const calcPreferSumTo = (bill: BaseBill) => updateDiscounts(bill, 'percentage')

/** Updates the discounts after the discount amount was typed. The percentage is calculated from it. */
export const calcDiscount = (bill: BaseBill) => updateDiscounts(bill, 'amount')

/** The discount of the whole bill has two fields. The basis is the field from which the other one is calculated. */
type DiscountBasis = 'percentage' | 'amount'

function updateDiscounts(bill: BaseBill, basis: DiscountBasis) {
  if (!discountKeys.some((key) => bill.has(key))) return
  const { waresumto, taxation } = bill.totals
  const undiscounted = waresumto + taxation + bill.amount('chargesumto')
  const { discount, discountsumto } = calcPercentageAndAmount(bill, undiscounted, basis)
  const prefercouponsumto = bill.amount('prefercouponsumto')
  const discounted = undiscounted - discountsumto - prefercouponsumto
  const cutsumto = bill.has('cutsumto') ? calcCutSumTo(discounted, bill.data.plug) : 0
  const prefersumto = cutsumto + discountsumto + prefercouponsumto

  const sums = { cutsumto, discount, discountsumto, prefercouponsumto, prefersumto }
  for (const [key, sum] of Object.entries(sums) as [BillKey, number][])
    if (bill.has(key)) bill.controls[key].text = String(F2F(sum, DECIMAL_SUMTO))
}

/** Returns both fields. `discount` is the percentage that remains to be paid, so 100 means no discount. */
function calcPercentageAndAmount(bill: BaseBill, undiscounted: number, basis: DiscountBasis) {
  const discountsumto = bill.amount('discountsumto')
  const hasBothFields = bill.has('discount') && bill.has('discountsumto')
  if (!hasBothFields) return { discount: 100, discountsumto }
  if (basis === 'amount') {
    const discounted = undiscounted - discountsumto
    const discount = undiscounted ? (discounted * 100) / undiscounted : 100
    return { discount, discountsumto }
  }
  const discount = bill.amount('discount')
  return { discount, discountsumto: (undiscounted * (100 - discount)) / 100 }
}

/** Returns how much an amount changes when it is cut or rounded to the number of decimals that the company uses. */
export function calcCutSumTo(sumto: number, plug?: Partial<BillPlug>): number {
  const decimals = Math.max(S2I(plug?.retail_cut_mode), 0)
  switch (S2I(plug?.retail_decimal_mode)) {
    case RETIAL_DECIMAL_MODE_CUT: {
      const factor = 10 ** decimals
      // 1.15 * 100 is 114.99999999999999 in floating point, which would be cut to 114.
      return sumto - Math.floor(F2F(sumto * factor, 6)) / factor
    }
    case RETIAL_DECIMAL_MODE_FAIL:
      return sumto - F2F(sumto, decimals)
    default:
      return 0
  }
}
