import { S2F, S2I, S2S, stampToDateTime } from '@/core/comDriver'
import {
  BILL_DETAIL_STATE_PROMOTE_GIVE,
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
import type { Promotion, PromotionGift, PromotionTier } from '@/core/session'
import type { BillCard } from '@/server/contract'
import type { Figure } from './figures'
import type { GoodsRow } from './row'

/** What a promotion makes of a row it covers. */
export interface PromotedRow {
  row: GoodsRow
  promote_id: number
  figure: Figure
  value: number
}

export interface DueGifts {
  promote_id: number
  gifts: PromotionGift[]
}

/** What a promotion counts over the rows it covers, and the figure of a row that it sets. */
const modes: Record<number, { counts?: 'quantity' | 'sumto'; sets: Figure } | undefined> = {
  [PROMOTE_MODE_DIR_DISCOUNT]: { sets: 'discount' },
  [PROMOTE_MODE_SUMTO_DISCOUNT]: { counts: 'sumto', sets: 'discount' },
  [PROMOTE_MODE_QUANTITY_DISCOUNT]: { counts: 'quantity', sets: 'discount' },
  [PROMOTE_MODE_DIR_PRICE]: { sets: 'discountprice' },
  [PROMOTE_MODE_QUANTITY_PRICE]: { counts: 'quantity', sets: 'discountprice' },
  [PROMOTE_MODE_SUMTO_SUMTO]: { counts: 'sumto', sets: 'discountsumto' },
  [PROMOTE_MODE_QUANTITY_QUANTITY]: { counts: 'quantity', sets: 'quantity' },
  [PROMOTE_MODE_SUMTO_QUANTITY]: { counts: 'sumto', sets: 'quantity' },
}

/** The records of a ware by which a promotion may choose it. */
const ranges: Record<number, ((ware: GoodsRow['ware']) => unknown[]) | undefined> = {
  [PROMOTE_RANGE_MODE_ASSIGN]: ({ parent_path }) => S2S(parent_path).split(','),
  [PROMOTE_RANGE_MODE_BRAND]: ({ brand_id }) => [brand_id],
  [PROMOTE_RANGE_MODE_TAG]: ({ tag }) =>
    ((tag ?? []) as { id: unknown }[]).map((entry) => entry.id),
  [PROMOTE_RANGE_MODE_WARE]: ({ id }) => [id],
}

function covers({ rangemode, rangevalue }: Promotion, { ware, state }: GoodsRow) {
  if (!ware.id || state === BILL_DETAIL_STATE_PROMOTE_GIVE) return false
  const idsOf = ranges[rangemode]
  if (!idsOf) return true
  const ids = idsOf(ware).map(S2I)
  return !!rangevalue?.some(({ id }) => S2I(id) && ids.includes(S2I(id)))
}

/** Bit of the weekday: Monday 1 to Sunday 64. */
const weekday = (now: number) => 1 << ((stampToDateTime(now).getDay() + 6) % 7)

const admits = ({ card_type_ids }: Promotion, card?: BillCard) =>
  !card_type_ids || card_type_ids.map(S2I).includes(card ? (card.cardtype?.id ?? -1) : 0)

const count = (rows: GoodsRow[], what: 'quantity' | 'sumto') =>
  rows.reduce(
    (sum, row) => sum + (what === 'sumto' ? S2F(row.sumto) : S2F(row.quantity) * S2F(row.unitrate)),
    0,
  )

/**
 * What the promotions in force make of the rows. They apply in their order; a row belongs to the first one
 * that takes it.
 */
export function promoteRows(
  rows: GoodsRow[],
  promotions: Promotion[],
  { now, card }: { now: number; card?: BillCard },
) {
  const promoted: PromotedRow[] = []
  const due: DueGifts[] = []
  const taken = new Set<GoodsRow>()

  for (const promotion of promotions) {
    const mode = modes[promotion.promotemode]
    if (!mode || !(promotion.promoteweek & weekday(now)) || !admits(promotion, card)) continue
    const covered = rows.filter((row) => !taken.has(row) && covers(promotion, row))

    let tier: PromotionTier | undefined
    if (mode.counts) {
      const measure = count(covered, mode.counts)
      const tiers = promotion.promotevalue as PromotionTier[]
      tier = [...tiers].reverse().find(({ value1 }) => S2F(value1) <= measure)
      if (!tier) continue
    }
    const value = S2F(tier ? tier.value2 : promotion.promotevalue)
    if (mode.sets === 'quantity') due.push({ promote_id: promotion.id, gifts: tier?.give ?? [] })

    for (const row of covered) {
      taken.add(row)
      const results: Partial<Record<Figure, number>> = {
        quantity: row.quantity,
        discountsumto: row.sumto - value,
      }
      promoted.push({
        row,
        promote_id: promotion.id,
        figure: mode.sets,
        value: results[mode.sets] ?? value,
      })
    }
  }
  return { promoted, due }
}

const sameGoods = ({ ware, prop_value_id }: GoodsRow, gift: PromotionGift) =>
  S2I(ware.id) === S2I(gift.ware_id) && S2S(prop_value_id) === S2S(gift.prop_value_id)

/** The gift rows that stay, with their quantities, and the gifts that have no row yet. */
export function sortGifts(rows: GoodsRow[], due: DueGifts[]) {
  const gifts = rows.filter(({ state }) => state === BILL_DETAIL_STATE_PROMOTE_GIVE)
  const kept = new Map<GoodsRow, number>()
  const missing: (PromotionGift & { promote_id: number })[] = []
  for (const { promote_id, gifts: wanted } of due) {
    const own = gifts.filter((row) => row.promote_id === promote_id)
    for (const row of own) {
      const gift = wanted.find((entry) => sameGoods(row, entry))
      if (gift) kept.set(row, gift.quantity)
    }
    for (const gift of wanted)
      if (!own.some((row) => sameGoods(row, gift))) missing.push({ ...gift, promote_id })
  }
  return { kept, stale: gifts.filter((row) => !kept.has(row)), missing }
}
