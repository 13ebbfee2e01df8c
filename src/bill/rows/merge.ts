import { BILL_DETAIL_STATE_PROMOTE_GIVE, PRICE_TYPE_STEP } from '@/core/constants'
import type { Promotion } from '@/core/session'
import { promoteModes } from './promotion'
import type { GoodsRow } from './row'

const haveSameFields = (row: GoodsRow, added: GoodsRow, ...fields: (keyof GoodsRow)[]) =>
  fields.every((field) => String(row[field]) === String(added[field]))

/**
 * The first row that takes a new one in: the same goods on the same terms. A gift stays by itself. What
 * follows the quantity or a promotion is no term: it is found anew for both together.
 */
export const findEqualRow = (rows: GoodsRow[], added: GoodsRow, promotions: Promotion[] = []) =>
  rows.find(
    (row) =>
      row.state !== BILL_DETAIL_STATE_PROMOTE_GIVE &&
      String(row.ware.id) === String(added.ware.id) &&
      haveSameFields(row, added, 'unitno', 'prop_value_id', 'taxrate') &&
      (haveSameFields(row, added, 'price') || [row, added].every(hasStepPrice)) &&
      (haveSameFields(row, added, 'discount') || hasPromotionDiscount(row, promotions)),
  )

/** Its discount was given by a promotion, which gives it to both together. */
const hasPromotionDiscount = ({ promote_id }: GoodsRow, promotions: Promotion[]) =>
  promotions.some(
    ({ id, promotemode }) => id === promote_id && promoteModes[promotemode]?.changedField,
  )

const hasStepPrice = ({ pricetype }: GoodsRow) => pricetype === PRICE_TYPE_STEP
