import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import {
  BILL_DETAIL_STATE_NORMAL,
  BILL_DETAIL_STATE_PROMOTE,
  BILL_DETAIL_STATE_PROMOTE_GIVE,
  DECIMAL_PRICE,
  DECIMAL_SUMTO,
} from '@/core/constants'
import type { Promotion, PromotionTier } from '@/core/session'
import { recalculatedFields, type NumberField } from './figures'
import {
  promotionCovers,
  isPromotionActive,
  promoteModes,
  findReachedTier,
  type PromotionContext,
} from './promotion'
import type { GoodsRow } from './row'

/** The fields that a promotion sets in a gift row. The bill gets the complete row as soon as the goods are loaded. */
export type GiftRow = Pick<
  GoodsRow,
  'ware_id' | 'prop_value_id' | 'prop_value_name' | 'quantity' | 'promote_id' | 'state'
>

/**
 * Calculates what promotions change on a bill: the fields of each row (`changes`), the gift rows to remove
 * (`outdatedGifts`) and the gifts to add (`newGifts`). If several active promotions cover a row, only the first one
 * whose threshold is reached applies to the row.
 */
export function findPromotionChanges(
  rows: GoodsRow[],
  promotions: Promotion[],
  context: PromotionContext,
) {
  const changes = new Map<GoodsRow, Partial<GoodsRow>>()
  const dueGifts: GiftRow[] = []

  const activePromotions = promotions.filter((promotion) => isPromotionActive(promotion, context))
  for (const promotion of activePromotions) {
    const coveredRows = rows.filter((row) => !changes.has(row) && promotionCovers(promotion, row))
    const tier = findReachedTier(promotion, coveredRows)
    if (!tier) continue
    const benefit = S2F(tier.value2)
    for (const row of coveredRows) changes.set(row, promotedFields(row, promotion, benefit))
    dueGifts.push(...giftsOf(promotion, tier))
  }

  const wasPromoted = ({ state }: GoodsRow) => state === BILL_DETAIL_STATE_PROMOTE
  const noLongerPromoted = rows.filter((row) => wasPromoted(row) && !changes.has(row))
  // A row that is no longer in a promotion loses its promotion mark, but keeps its price and discount.
  for (const row of noLongerPromoted)
    changes.set(row, { state: BILL_DETAIL_STATE_NORMAL, promote_id: 0 })

  const { giftChanges, outdatedGifts, newGifts } = findGiftChanges(rows, dueGifts)
  return { changes: new Map([...changes, ...giftChanges]), outdatedGifts, newGifts }
}

/**
 * Compares the gifts on the bill with `dueGifts`, the gifts that the promotions now grant. Gifts in both lists stay,
 * but can get a new quantity.
 */
function findGiftChanges(rows: GoodsRow[], dueGifts: GiftRow[]) {
  const giftRows = rows.filter(({ state }) => state === BILL_DETAIL_STATE_PROMOTE_GIVE)
  const newGifts = dueGifts.filter((gift) => !giftRows.some((row) => isRowOfGift(gift, row)))
  const outdatedGifts: GoodsRow[] = []
  const giftChanges = new Map<GoodsRow, Partial<GoodsRow>>()
  for (const row of giftRows) {
    const dueGift = dueGifts.find((gift) => isRowOfGift(gift, row))
    if (!dueGift) outdatedGifts.push(row)
    else if (dueGift.quantity !== row.quantity)
      giftChanges.set(row, fieldsAfterChange(row, 'quantity', dueGift.quantity))
  }
  return { giftChanges, outdatedGifts, newGifts }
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
 * Returns the fields that a promotion sets on a row. A row that already has the discount of the promotion is not
 * calculated again, because this could replace a typed amount.
 */
function promotedFields(row: GoodsRow, { id, promotemode }: Promotion, benefit: number) {
  const promotionMark = { state: BILL_DETAIL_STATE_PROMOTE, promote_id: id }
  const changedField = promoteModes[promotemode]?.changedField
  if (!changedField) return promotionMark
  const newValue = promotedValue(row, changedField, benefit)
  const hasThisDiscount = changedField === 'discount' && row.discount === newValue
  if (hasThisDiscount) return promotionMark
  return { ...promotionMark, ...fieldsAfterChange(row, changedField, newValue) }
}

/**
 * Returns the new value of `field`. The meaning of `benefit` depends on the field: a discount, the price of a single
 * piece, or the amount taken off.
 */
function promotedValue(row: GoodsRow, field: NumberField, benefit: number) {
  if (field === 'discountprice') return F2F(benefit * (row.unitrate || 1), DECIMAL_PRICE)
  if (field === 'discountsumto') return F2F(row.sumto - benefit, DECIMAL_SUMTO)
  return benefit
}

/** Returns the fields of a row that change if `field` gets a new value. The price before discount stays the same. */
function fieldsAfterChange(row: GoodsRow, field: NumberField, value: number): Partial<GoodsRow> {
  const changedRow = { ...row, [field]: value }
  return { [field]: value, ...recalculatedFields(changedRow, field, true) }
}

const isRowOfGift = (gift: GiftRow, { ware, prop_value_id, promote_id }: GoodsRow) =>
  promote_id === gift.promote_id &&
  S2I(ware.id) === gift.ware_id &&
  S2S(prop_value_id) === gift.prop_value_id
