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

/** When a bill is written, and for which member. */
export interface PromotionContext {
  /** Unix seconds. */
  now: number
  card?: BillCard
}

/** Whether a promotion runs on this weekday, Monday 1 to Sunday 64, for this kind of member card. */
export function isActiveFor(
  { promoteweek, card_type_ids }: Promotion,
  { now, card }: PromotionContext,
) {
  const day = 1 << ((stampToDateTime(now).getDay() + 6) % 7)
  // 0 stands for a bill without a card.
  const cardtype = card ? (card.cardtype?.id ?? -1) : 0
  return !!(promoteweek & day) && (!card_type_ids || card_type_ids.map(S2I).includes(cardtype))
}

/** The ids of a ware by which a promotion may choose it. */
const rangeIdsOf: Record<number, ((ware: GoodsRow['ware']) => unknown[]) | undefined> = {
  [PROMOTE_RANGE_MODE_ASSIGN]: ({ parent_path }) => S2S(parent_path).split(','),
  [PROMOTE_RANGE_MODE_BRAND]: ({ brand_id }) => [brand_id],
  [PROMOTE_RANGE_MODE_TAG]: ({ tag }) => ((tag ?? []) as { id: unknown }[]).map(({ id }) => id),
  [PROMOTE_RANGE_MODE_WARE]: ({ id }) => [id],
}

export function coversRow({ rangemode, rangevalue }: Promotion, { ware, state }: GoodsRow) {
  if (!ware.id || state === BILL_DETAIL_STATE_PROMOTE_GIVE) return false
  const ids = rangeIdsOf[rangemode]?.(ware).map(S2I)
  return !ids || !!rangevalue?.some(({ id }) => S2I(id) && ids.includes(S2I(id)))
}

interface Mode {
  /** What has to be reached, over all rows covered. */
  countedField?: 'quantity' | 'sumto'
  /** What a row gets; without it there are gifts. */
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

/** The highest tier that the covered rows reach together; quantities count in base units. */
export function reachedTier(
  { promotemode, promotevalue }: Promotion,
  rows: GoodsRow[],
): PromotionTier | undefined {
  const mode = promoteModes[promotemode]
  if (!mode?.countedField) return mode && { value1: 0, value2: S2F(promotevalue) }
  const total = rows.reduce(
    (sum, row) => sum + (mode.countedField === 'sumto' ? row.sumto : row.quantity * row.unitrate),
    0,
  )
  const tiers = Array.isArray(promotevalue) ? [...promotevalue].reverse() : []
  return tiers.find(({ value1 }) => S2F(value1) <= F2F(total, DECIMAL_SUMTO))
}
