import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import {
  BILL_DETAIL_STATE_NORMAL,
  BILL_DETAIL_STATE_PROMOTE,
  BILL_DETAIL_STATE_PROMOTE_GIVE,
  DECIMAL_SUMTO,
} from '@/core/constants'
import type { Promotion } from '@/core/session'
import { changeFigures, type Figure } from './figures'
import {
  coversRow,
  isActiveFor,
  promoteModes,
  reachedTier,
  type PromotionContext,
} from './promotion'
import type { GoodsRow } from './row'

/** A gift that has no row yet; its ware is still to be found. */
export type GiftRow = Pick<
  GoodsRow,
  'ware_id' | 'prop_value_id' | 'prop_value_name' | 'quantity' | 'promote_id' | 'state'
>

/**
 * What the promotions make of the rows: what becomes of their fields, which gift rows go and which gifts
 * come. They apply in their order; a row belongs to the first one that takes it.
 */
export function promoteRows(rows: GoodsRow[], promotions: Promotion[], moment: PromotionContext) {
  const changes = new Map<GoodsRow, Partial<GoodsRow>>()
  const promotedRows = new Set<GoodsRow>()
  const dueGifts: GiftRow[] = []

  for (const promotion of promotions.filter((entry) => isActiveFor(entry, moment))) {
    const covered = rows.filter((row) => !promotedRows.has(row) && coversRow(promotion, row))
    const tier = reachedTier(promotion, covered)
    if (!tier) continue
    for (const row of covered) {
      promotedRows.add(row)
      changes.set(row, promotedFields(row, promotion, S2F(tier.value2)))
    }
    for (const { ware_id, prop_value_id, prop_value_name, quantity } of tier.give ?? [])
      dueGifts.push({
        ware_id: S2I(ware_id),
        prop_value_id: S2S(prop_value_id),
        prop_value_name: S2S(prop_value_name),
        quantity: S2F(quantity),
        promote_id: promotion.id,
        state: BILL_DETAIL_STATE_PROMOTE_GIVE,
      })
  }
  // A row that no promotion takes any more keeps its figures.
  for (const row of rows)
    if (row.state === BILL_DETAIL_STATE_PROMOTE && !promotedRows.has(row))
      changes.set(row, { state: BILL_DETAIL_STATE_NORMAL, promote_id: 0 })

  const giftRows = rows.filter(({ state }) => state === BILL_DETAIL_STATE_PROMOTE_GIVE)
  for (const row of giftRows) {
    const quantity = dueGifts.find((gift) => isRowOfGift(gift, row))?.quantity ?? row.quantity
    if (quantity !== row.quantity) changes.set(row, changedFields(row, 'quantity', quantity))
  }
  return {
    changes,
    stale: giftRows.filter((row) => !dueGifts.some((gift) => isRowOfGift(gift, row))),
    missing: dueGifts.filter((gift) => !giftRows.some((row) => isRowOfGift(gift, row))),
  }
}

/**
 * The fields of a row that a promotion takes. One that has its discount already keeps its figures, so that
 * an amount typed on it stands.
 */
function promotedFields(row: GoodsRow, { id, promotemode }: Promotion, value: number) {
  const figure = promoteModes[promotemode]?.changedField
  const mark = { state: BILL_DETAIL_STATE_PROMOTE, promote_id: id }
  if (!figure || (figure === 'discount' && row.discount === value)) return mark
  const newValue = figure === 'discountsumto' ? F2F(row.sumto - value, DECIMAL_SUMTO) : value
  return { ...mark, ...changedFields(row, figure, newValue) }
}

const changedFields = (row: GoodsRow, figure: Figure, value: number): Partial<GoodsRow> => ({
  [figure]: value,
  ...changeFigures({ ...row, [figure]: value }, figure, true),
})

const isRowOfGift = (gift: GiftRow, { ware, prop_value_id, promote_id }: GoodsRow) =>
  promote_id === gift.promote_id &&
  S2I(ware.id) === gift.ware_id &&
  S2S(prop_value_id) === gift.prop_value_id
