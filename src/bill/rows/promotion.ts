import { F2F, S2F, S2I, S2S, stampToDateTime } from '@/core/comDriver'
import {
  BILL_DETAIL_STATE_PROMOTE_GIVE,
  DECIMAL_SUMTO,
  PROMOTE_MODE_DIR_DISCOUNT,
  PROMOTE_MODE_DIR_PRICE,
  PROMOTE_MODE_QUANTITY_DISCOUNT,
  PROMOTE_MODE_QUANTITY_PRICE,
  PROMOTE_MODE_QUANTITY_QUANTITY,
  PROMOTE_MODE_SUMTO_DISCOUNT,
  PROMOTE_MODE_SUMTO_QUANTITY,
  PROMOTE_MODE_SUMTO_SUMTO,
  PROMOTE_RANGE_MODE_ASSIGN,
  PROMOTE_RANGE_MODE_BRAND,
  PROMOTE_RANGE_MODE_TAG,
  PROMOTE_RANGE_MODE_WARE,
} from '@/core/constants'
import type { Promotion, PromotionTier } from '@/core/session'
import type { BillCard } from '@/server/contract'
import type { GoodsRow } from './row'

/** The time and the member card of a bill. Some promotions depend on them. */
export interface PromotionContext {
  /** Unix time in seconds. */
  now: number
  card?: BillCard
}

/**
 * Whether a promotion applies on this weekday and to this member card. `promoteweek` is a bit mask, from Monday (1) to
 * Sunday (64).
 */
export function isPromotionActive(
  { promoteweek, card_type_ids }: Promotion,
  { now, card }: PromotionContext,
) {
  const daysSinceMonday = (stampToDateTime(now).getDay() + 6) % 7
  const isActiveToday = (promoteweek & (1 << daysSinceMonday)) !== 0
  if (!isActiveToday) return false
  if (!card_type_ids) return true
  // In `card_type_ids`, 0 stands for bills without a card. A card without a type gets -1, which matches nothing.
  const cardTypeId = card ? (card.cardtype?.id ?? -1) : 0
  return card_type_ids.map(S2I).includes(cardTypeId)
}

/**
 * A promotion can be limited to certain categories, brands, tags or goods. For each kind of limit, a function returns
 * the ids to compare, for example the id of the ware's brand.
 */
const rangeIdsOf: Record<number, ((ware: GoodsRow['ware']) => unknown[]) | undefined> = {
  [PROMOTE_RANGE_MODE_ASSIGN]: ({ parent_path }) => S2S(parent_path).split(','),
  [PROMOTE_RANGE_MODE_BRAND]: ({ brand_id }) => [brand_id],
  [PROMOTE_RANGE_MODE_TAG]: ({ tag }) => ((tag ?? []) as { id: unknown }[]).map(({ id }) => id),
  [PROMOTE_RANGE_MODE_WARE]: ({ id }) => [id],
}

export function promotionCovers({ rangemode, rangevalue }: Promotion, { ware, state }: GoodsRow) {
  if (!ware.id || state === BILL_DETAIL_STATE_PROMOTE_GIVE) return false
  const getIdsOfWare = rangeIdsOf[rangemode]
  const coversAllGoods = !getIdsOfWare
  if (coversAllGoods) return true
  const idsOfWare = getIdsOfWare(ware).map(S2I)
  const promotedIds = (rangevalue ?? []).map(({ id }) => S2I(id)).filter((id) => id !== 0)
  return promotedIds.some((id) => idsOfWare.includes(id))
}

interface Mode {
  /**
   * The field whose sum over the rows of the promotion decides which tier applies, for example in "10% off from 3
   * pieces, 20% off from 10 pieces". Missing if the promotion has no tiers.
   */
  countedField?: 'quantity' | 'sumto'
  /** The field of a row that the promotion changes. Missing if the promotion adds gifts instead. */
  changedField?: 'discount' | 'discountprice' | 'discountsumto'
}

export const promoteModes: Record<number, Mode | undefined> = {
  [PROMOTE_MODE_DIR_DISCOUNT]: { changedField: 'discount' },
  [PROMOTE_MODE_SUMTO_DISCOUNT]: { countedField: 'sumto', changedField: 'discount' },
  [PROMOTE_MODE_QUANTITY_DISCOUNT]: { countedField: 'quantity', changedField: 'discount' },
  [PROMOTE_MODE_DIR_PRICE]: { changedField: 'discountprice' },
  [PROMOTE_MODE_QUANTITY_PRICE]: { countedField: 'quantity', changedField: 'discountprice' },
  [PROMOTE_MODE_SUMTO_SUMTO]: { countedField: 'sumto', changedField: 'discountsumto' },
  [PROMOTE_MODE_QUANTITY_QUANTITY]: { countedField: 'quantity' },
  [PROMOTE_MODE_SUMTO_QUANTITY]: { countedField: 'sumto' },
}

/**
 * Returns the highest tier of a promotion that the total quantity or amount of the rows reaches. Quantities are counted
 * in base units.
 */
export function findReachedTier(
  { promotemode, promotevalue }: Promotion,
  rows: GoodsRow[],
): PromotionTier | undefined {
  const mode = promoteModes[promotemode]
  if (!mode) return undefined
  // This promotion has no tiers: its discount or price (`promotevalue`) applies from a total of 0.
  if (!mode.countedField) return { value1: 0, value2: S2F(promotevalue) }

  const countedValue = ({ sumto, quantity, unitrate }: GoodsRow) =>
    mode.countedField === 'sumto' ? sumto : quantity * unitrate
  const sumOfRows = rows.reduce((sum, row) => sum + countedValue(row), 0)
  const total = F2F(sumOfRows, DECIMAL_SUMTO)
  // The tiers are stored lowest first.
  const highestFirst = Array.isArray(promotevalue) ? [...promotevalue].reverse() : []
  return highestFirst.find(({ value1: threshold }) => S2F(threshold) <= total)
}
