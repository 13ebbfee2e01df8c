import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, RETIAL_DECIMAL_MODE_CUT, RETIAL_DECIMAL_MODE_FAIL } from '@/core/constants'
import type { BillPlug } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { BillKey } from './billKeys'

const discountKeys: BillKey[] = ['cutsumto', 'discount', 'discountsumto', 'prefercouponsumto']

/** Updates the discounts of the whole bill. The discount amount is calculated from the percentage. */
export const calcPreferSumTo = (bill: BaseBill) => updateDiscounts(bill, false)

/** Updates the discounts after the discount amount was typed. The percentage is calculated from it. */
export const calcDiscount = (bill: BaseBill) => updateDiscounts(bill, true)

function updateDiscounts(bill: BaseBill, isAmountTyped: boolean) {
  if (!discountKeys.some((key) => bill.has(key))) return
  const base = bill.totals.waresumto + bill.totals.taxation + bill.amount('chargesumto')
  const { discount, discountsumto } = calcPercentOrAmount(bill, base, isAmountTyped)
  const prefercouponsumto = bill.amount('prefercouponsumto')
  const cutsumto = bill.has('cutsumto')
    ? calcCutSumTo(base - discountsumto - prefercouponsumto, bill.data.plug)
    : 0
  const prefersumto = cutsumto + discountsumto + prefercouponsumto

  const sums = { cutsumto, discount, discountsumto, prefercouponsumto, prefersumto }
  for (const [key, sum] of Object.entries(sums) as [BillKey, number][])
    if (bill.has(key)) bill.controls[key].text = String(F2F(sum, DECIMAL_SUMTO))
}

/** Calculates the discount percentage from the typed amount, or the amount from the percentage. */
function calcPercentOrAmount(bill: BaseBill, base: number, isAmountTyped: boolean) {
  const discountsumto = bill.amount('discountsumto')
  const hasBothFields = bill.has('discount') && bill.has('discountsumto')
  if (!hasBothFields) return { discount: 100, discountsumto }
  if (isAmountTyped) {
    const discount = base ? ((base - discountsumto) * 100) / base : 100
    return { discount, discountsumto }
  }
  const discount = bill.amount('discount')
  return { discount, discountsumto: (base * (100 - discount)) / 100 }
}

/** The difference when an amount is cut or rounded to the number of decimals that the company uses. */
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
