import { BILL_DETAIL_STATE_PROMOTE_GIVE, PRICE_TYPE_STEP } from '@/core/constants'
import type { Promotion } from '@/core/session'
import { promoteModes } from './promotion'
import type { GoodsRow } from './row'

const haveSameFields = (row: GoodsRow, added: GoodsRow, ...fields: (keyof GoodsRow)[]) =>
  fields.every((field) => String(row[field]) === String(added[field]))

/**
 * Finds the row to which the same goods can be added. Gifts of a promotion stay separate. Prices by quantity and
 * discounts of promotions may differ, because they are calculated again for the new quantity.
 */
export const findEqualRow = (rows: GoodsRow[], added: GoodsRow, promotions: Promotion[] = []) =>
  rows.find((row) => {
    const isPromotionGift = row.state === BILL_DETAIL_STATE_PROMOTE_GIVE
    const isSameWare = String(row.ware.id) === String(added.ware.id)
    if (isPromotionGift || !isSameWare) return false
    if (!haveSameFields(row, added, 'unitno', 'prop_value_id', 'taxrate')) return false

    const isSamePrice = haveSameFields(row, added, 'price')
    const areStepPrices = hasStepPrice(row) && hasStepPrice(added)
    const isSameDiscount = haveSameFields(row, added, 'discount')
    const canSharePrice = isSamePrice || areStepPrices
    const canShareDiscount = isSameDiscount || hasPromotionDiscount(row, promotions)
    return canSharePrice && canShareDiscount
  })

/** Whether the discount comes from a current promotion. That promotion is applied again after the rows are merged. */
const hasPromotionDiscount = ({ promote_id }: GoodsRow, promotions: Promotion[]) =>
  promotions.some(
    ({ id, promotemode }) => id === promote_id && promoteModes[promotemode]?.changedField,
  )

const hasStepPrice = ({ pricetype }: GoodsRow) => pricetype === PRICE_TYPE_STEP
