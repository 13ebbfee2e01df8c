import { getBillPrice, type BillPrice, type MemberCard, type Ware, getCartPrice } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import {
  DECIMAL_PRICE,
  PLQ_ORDER_BILLTYPE,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import type { Basic } from '@/server/contract'
import type { Grid } from './grids'
import type { GoodsRow } from './row'

/** What the price of a row depends on beside its goods. */
export interface PriceContext {
  /** The kinds of prices to ask for, in their order. */
  track: string
  partner?: Basic
  card?: MemberCard
}

/** Sales ask for the customer's own price, then for the card's, the grade's, steps and retail. */
export function getPriceTrack(billtype: number, grid: Grid): string {
  if (!('use_sale_price' in grid)) return '1'
  return billtype === PLQ_ORDER_BILLTYPE ? '6,5,4,3,2' : '6,14,5,4,2'
}

/** The kind of special price that a ware has: one for grades of customers, else one in steps. */
const specialPriceType = ({ price = [] }: Ware) =>
  [PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP].find((kind) =>
    price.some(({ pricetype }) => Number(pricetype) === kind),
  )

/**
 * The price of a row as the company has set it: for its SKU and unit, for the ware in that unit, then for
 * both in the base unit. 0 when there is none.
 */
export function findPrice(
  { ware, prop_value_id, unitno, unitrate, quantity }: GoodsRow,
  { track, partner, card }: PriceContext,
): Pick<GoodsRow, 'price' | 'pricetype'> & { discount?: number } {
  const client = partner && { id: partner.id, client_kind_id: S2I(partner.client_kind_id) }
  const candidates: [sku: string, unit: number, rate: number][] = [
    [prop_value_id, unitno, 1],
    ['', unitno, 1],
    [prop_value_id, 0, unitrate],
    ['', 0, unitrate],
  ]
  let discount: number | undefined
  for (const [sku, unit, rate] of candidates) {
    const found = getBillPrice(ware, sku, unit, track, client, card, specialPriceType(ware))
    discount = found.discount || undefined
    if (!found.type) continue
    const price = F2F(unitPriceOf(found, quantity * rate) * rate, DECIMAL_PRICE)
    return { price, pricetype: found.type, discount }
  }
  return { price: 0, pricetype: 0, discount }
}

/** A price in steps depends on the quantity, in the unit that it is set for. */
const unitPriceOf = ({ type, price }: BillPrice, quantity: number) =>
  type === PRICE_TYPE_STEP
    ? getCartPrice({ quantity, price: 0, pricetype: type, pricedetail: String(price) })
    : S2F(price)
