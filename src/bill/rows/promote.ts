import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import {
  BILL_DETAIL_STATE_NORMAL,
  BILL_DETAIL_STATE_PROMOTE,
  BILL_DETAIL_STATE_PROMOTE_GIVE,
  DECIMAL_SUMTO,
} from '@/core/constants'
import type { Promotion, PromotionTier } from '@/core/session'
import { recalculatedFields, type NumberField } from './figures'
import {
  coversRow,
  isActiveFor,
  promoteModes,
  reachedTier,
  type PromotionContext,
} from './promotion'
import type { GoodsRow } from './row'

/** A gift that is due but has no row yet. */
export type GiftRow = Pick<
  GoodsRow,
  'ware_id' | 'prop_value_id' | 'prop_value_name' | 'quantity' | 'promote_id' | 'state'
>

/**
 * Applies promotions to the rows. Each row gets only the first promotion that covers it. Returns the changed fields of
 * each row, the gift rows to remove (`outdatedGifts`) and the gifts to add (`newGifts`).
 */
export function findPromotionChanges(
  rows: GoodsRow[],
  promotions: Promotion[],
  context: PromotionContext,
) {
  const changes = new Map<GoodsRow, Partial<GoodsRow>>()
  const promotedRows = new Set<GoodsRow>()
  const dueGifts: GiftRow[] = []

  const activePromotions = promotions.filter((promotion) => isActiveFor(promotion, context))
  for (const promotion of activePromotions) {
    const covered = rows.filter((row) => !promotedRows.has(row) && coversRow(promotion, row))
    const tier = reachedTier(promotion, covered)
    if (!tier) continue
    for (const row of covered) {
      promotedRows.add(row)
      changes.set(row, promotedFields(row, promotion, S2F(tier.value2)))
    }
    dueGifts.push(...giftsOf(promotion, tier))
  }
  for (const row of rows) {
    const isNoLongerCovered = row.state === BILL_DETAIL_STATE_PROMOTE && !promotedRows.has(row)
    // Only the mark of the promotion is removed. The row keeps its current prices.
    if (isNoLongerCovered) changes.set(row, { state: BILL_DETAIL_STATE_NORMAL, promote_id: 0 })
  }

  const { giftChanges, outdatedGifts, newGifts } = findGiftChanges(rows, dueGifts)
  return { changes: new Map([...changes, ...giftChanges]), outdatedGifts, newGifts }
}

/** Compares the gifts on the bill with those that are due. Gifts that are still due stay, but can get a new quantity. */
function findGiftChanges(rows: GoodsRow[], dueGifts: GiftRow[]) {
  const giftChanges = new Map<GoodsRow, Partial<GoodsRow>>()
  const giftRows = rows.filter(({ state }) => state === BILL_DETAIL_STATE_PROMOTE_GIVE)
  const findDueGift = (row: GoodsRow) => dueGifts.find((gift) => isRowOfGift(gift, row))
  for (const row of giftRows) {
    const gift = findDueGift(row)
    if (gift && gift.quantity !== row.quantity)
      giftChanges.set(row, fieldsAfterChange(row, 'quantity', gift.quantity))
  }
  return {
    giftChanges,
    outdatedGifts: giftRows.filter((row) => !findDueGift(row)),
    newGifts: dueGifts.filter((gift) => !giftRows.some((row) => isRowOfGift(gift, row))),
  }
}

const giftsOf = (promotion: Promotion, { give }: PromotionTier): GiftRow[] =>
  (give ?? []).map(({ ware_id, prop_value_id, prop_value_name, quantity }) => ({
    ware_id: S2I(ware_id),
    prop_value_id: S2S(prop_value_id),
    prop_value_name: S2S(prop_value_name),
    quantity: S2F(quantity),
    promote_id: promotion.id,
    state: BILL_DETAIL_STATE_PROMOTE_GIVE,
  }))

/**
 * Returns the fields that a promotion sets on a row. If the row already has its discount, the amounts stay, because one
 * of them may have been typed.
 */
function promotedFields(row: GoodsRow, { id, promotemode }: Promotion, value: number) {
  const figure = promoteModes[promotemode]?.changedField
  const mark = { state: BILL_DETAIL_STATE_PROMOTE, promote_id: id }
  const hasThisDiscount = figure === 'discount' && row.discount === value
  if (!figure || hasThisDiscount) return mark
  const newValue = figure === 'discountsumto' ? F2F(row.sumto - value, DECIMAL_SUMTO) : value
  return { ...mark, ...fieldsAfterChange(row, figure, newValue) }
}

/** Returns the changed fields after a figure was set to a new value. The price before discount stays. */
function fieldsAfterChange(row: GoodsRow, figure: NumberField, value: number): Partial<GoodsRow> {
  const keepPrice = true
  return { [figure]: value, ...recalculatedFields({ ...row, [figure]: value }, figure, keepPrice) }
}

const isRowOfGift = (gift: GiftRow, { ware, prop_value_id, promote_id }: GoodsRow) =>
  promote_id === gift.promote_id &&
  S2I(ware.id) === gift.ware_id &&
  S2S(prop_value_id) === gift.prop_value_id
