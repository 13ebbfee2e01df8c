import { BILL_DETAIL_STATE_PROMOTE_GIVE, PRICE_TYPE_STEP } from '@/core/constants'
import type { Promotion } from '@/core/session'
import { promoteModes } from './promotion'
import type { GoodsRow } from './row'

const haveSameFields = (row: GoodsRow, added: GoodsRow, ...fields: (keyof GoodsRow)[]) =>
  fields.every((field) => String(row[field]) === String(added[field]))

/**
 * Finds a row with the same goods as `added`, whose quantity can be increased instead of adding another row. Usually
 * the price and discount must be the same, too. They may differ if they depend on the quantity or come from a
 * promotion: they are calculated again for the new quantity. Gifts of a promotion always keep their own row.
 */
export const findMergeableRow = (rows: GoodsRow[], added: GoodsRow, promotions: Promotion[] = []) =>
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

/** Whether the discount of a row comes from a current promotion, and not from the user. */
const hasPromotionDiscount = ({ promote_id }: GoodsRow, promotions: Promotion[]) =>
  promotions.some(({ id, promotemode }) => id === promote_id && changesPrices(promotemode))

/** Whether a kind of promotion changes prices. The other kinds give gifts. */
const changesPrices = (promotemode: number) => !!promoteModes[promotemode]?.changedField

const hasStepPrice = ({ pricetype }: GoodsRow) => pricetype === PRICE_TYPE_STEP
