import { BILL_DETAIL_STATE_PROMOTE_GIVE, PRICE_TYPE_STEP } from '@/core/constants'
import type { Promotion } from '@/core/session'
import { promoteModes } from './promotion'
import type { GoodsRow } from './row'

const haveSameFields = (row: GoodsRow, added: GoodsRow, ...fields: (keyof GoodsRow)[]) =>
  fields.every((field) => String(row[field]) === String(added[field]))

/** Finds the row whose quantity can be increased instead of adding `added` as a new row. */
export const findMergeableRow = (rows: GoodsRow[], added: GoodsRow, promotions: Promotion[] = []) =>
  rows.find((row) => {
    const isPromotionGift = row.state === BILL_DETAIL_STATE_PROMOTE_GIVE
    if (isPromotionGift) return false
    return haveSameGoods(row, added) && canSharePrice(row, added, promotions)
  })

const haveSameGoods = (row: GoodsRow, added: GoodsRow) =>
  String(row.ware.id) === String(added.ware.id) &&
  haveSameFields(row, added, 'prop_value_id', 'unitno', 'taxrate')

/**
 * Whether two rows can become one row with a single price and discount. Quantity-dependent prices and promotion
 * discounts may differ, because they are recalculated for the merged row.
 */
function canSharePrice(row: GoodsRow, added: GoodsRow, promotions: Promotion[]) {
  const isPriceRecalculated = hasStepPrice(row) && hasStepPrice(added)
  const isDiscountRecalculated = hasPromotionDiscount(row, promotions)
  const fitsPrice = isPriceRecalculated || haveSameFields(row, added, 'price')
  const fitsDiscount = isDiscountRecalculated || haveSameFields(row, added, 'discount')
  return fitsPrice && fitsDiscount
}

/** Whether the discount of a row comes from a current promotion, and not from the user. */
const hasPromotionDiscount = ({ promote_id }: GoodsRow, promotions: Promotion[]) =>
  promotions.some(({ id, promotemode }) => id === promote_id && changesPrices(promotemode))

/** Whether a kind of promotion changes prices. The other kinds give gifts. */
const changesPrices = (promotemode: number) => !!promoteModes[promotemode]?.changedField

const hasStepPrice = ({ pricetype }: GoodsRow) => pricetype === PRICE_TYPE_STEP
