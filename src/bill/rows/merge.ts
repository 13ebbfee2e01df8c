import { BILL_DETAIL_STATE_PROMOTE_GIVE } from '@/core/constants'
import type { GoodsRow } from './row'

const compared = ['unitno', 'prop_value_id', 'price', 'discount', 'taxrate'] as const

/** The first row that takes a new one in: the same goods on the same terms. A gift stays by itself. */
export const findEqualRow = (rows: GoodsRow[], added: GoodsRow) =>
  rows.find(
    (row) =>
      row.state !== BILL_DETAIL_STATE_PROMOTE_GIVE &&
      String(row.ware.id) === String(added.ware.id) &&
      compared.every((field) => String(row[field]) === String(added[field])),
  )
