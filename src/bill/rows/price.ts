import { getBillPrice, type BillPrice, type MemberCard, type Ware, priceAtQuantity } from '@/trade'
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

/** What the price of a row depends on, besides the goods. */
export interface PriceContext {
  /** The price types to try, in this order, separated by commas. */
  track: string
  partner?: Basic
  card?: MemberCard
}

const salePriceTypes = [
  PRICE_TYPE_CLIENT,
  PRICE_TYPE_CARD,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
  PRICE_TYPE_RETAIL,
]
const orderPriceTypes = [
  PRICE_TYPE_CLIENT,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
  PRICE_TYPE_ORDER,
  PRICE_TYPE_RETAIL,
]

/**
 * Returns the price types to try for a bill, in this order, separated by commas. For example, a sale tries the
 * customer's own price first and the retail price last.
 */
export function priceTypesToTry(billtype: number, grid: Grid): string {
  const hasSalePrices = 'use_sale_price' in grid
  if (!hasSalePrices) return String(PRICE_TYPE_BUY)
  const priceTypes = billtype === PLQ_ORDER_BILLTYPE ? orderPriceTypes : salePriceTypes
  return priceTypes.join(',')
}

/** Returns the type of a ware's special prices, if there are any: by customer level, or else by quantity. */
function findSpecialPriceType({ price: priceList = [] }: Ware) {
  const hasPrice = (type: number) => priceList.some(({ pricetype }) => Number(pricetype) === type)
  return [PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP].find(hasPrice)
}

/**
 * Finds the price that the company has set for the goods in a row, or 0. Tries the unit of the row before the base
 * unit, and a price for the SKU before a price for all SKUs.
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
    const found = getBillPrice(ware, sku, unit, track, client, card, findSpecialPriceType(ware))
    discount = found.discount || undefined
    if (!found.type) continue
    const price = F2F(unitPriceOf(found, quantity * rate) * rate, DECIMAL_PRICE)
    return { price, pricetype: found.type, discount }
  }
  return { price: 0, pricetype: 0, discount }
}

/** Returns the price of one unit at this quantity. The quantity must be in the unit for which the price is set. */
function unitPriceOf({ type, price }: BillPrice, quantity: number) {
  const dependsOnQuantity = type === PRICE_TYPE_STEP
  return dependsOnQuantity ? priceAtQuantity(price, quantity) : S2F(price)
}
