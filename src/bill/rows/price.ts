import { getBillPrice, type BillPrice, type MemberCard, type Ware, getCartPrice } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import {
  DECIMAL_PRICE,
  PLQ_ORDER_BILLTYPE,
  PRICE_TYPE_BUY,
  PRICE_TYPE_CARD,
  PRICE_TYPE_CLIENT,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_ORDER,
  PRICE_TYPE_RETAIL,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import type { Basic } from '@/server/contract'
import type { Grid } from './grids'
import type { GoodsRow } from './row'

/** What the price of a row depends on, besides its goods. */
export interface PriceContext {
  /** The price types to look for, by priority, separated by commas. */
  track: string
  partner?: Basic
  card?: MemberCard
}

const salePriceTrack = [
  PRICE_TYPE_CLIENT,
  PRICE_TYPE_CARD,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
  PRICE_TYPE_RETAIL,
]
const orderPriceTrack = [
  PRICE_TYPE_CLIENT,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
  PRICE_TYPE_ORDER,
  PRICE_TYPE_RETAIL,
]

/**
 * Sales look for the customer's own price first. Then follow the prices for the member card, the customer grade and the
 * quantity, and the retail price.
 */
export function priceTypesToTry(billtype: number, grid: Grid): string {
  if (!('use_sale_price' in grid)) return String(PRICE_TYPE_BUY)
  const track = billtype === PLQ_ORDER_BILLTYPE ? orderPriceTrack : salePriceTrack
  return track.join(',')
}

/** Returns which special prices the goods have: prices by customer grade, otherwise prices by quantity. */
const specialPriceType = ({ price = [] }: Ware) =>
  [PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP].find((type) =>
    price.some(({ pricetype }) => Number(pricetype) === type),
  )

/**
 * Finds the price that the company has set for a row. It is looked up for the SKU in its unit, for the goods in that
 * unit, and then for both in the base unit. If there is none, the price is 0.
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

/** Some prices depend on the quantity, counted in the unit for which the price is set. */
function unitPriceOf({ type, price }: BillPrice, quantity: number) {
  if (type !== PRICE_TYPE_STEP) return S2F(price)
  return getCartPrice({ quantity, price: 0, pricetype: type, pricedetail: String(price) })
}
