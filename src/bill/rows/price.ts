import { getBillPrice, type BillPrice, type MemberCard, type Ware } from '@/actions'
import { getCartPrice } from '@/core/appDriver'
import { F2F, S2F, S2I } from '@/core/comDriver'
import { DECIMAL_PRICE, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP } from '@/core/constants'
import type { Basic } from '@/server/contract'
import type { GoodsRow } from './row'

/** What the price of a row depends on beside its goods. */
export interface PriceContext {
  /** The kinds of prices to ask for, in their order. */
  track: string
  partner?: Basic
  card?: MemberCard
}

/** The kind of special price that a ware has: one for grades of customers, else one in steps. */
const specialKind = ({ price = [] }: Ware) =>
  [PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP].find((kind) =>
    price.some(({ pricetype }) => Number(pricetype) === kind),
  )

/**
 * The price of a row as the company has set it: for its SKU and unit, for the ware in that unit, then for
 * both in the base unit. 0 when there is none.
 */
export function findPrice(row: GoodsRow, { track, partner, card }: PriceContext) {
  const { ware, prop_value_id, unitno, unitrate, quantity } = row
  const client = partner && { id: partner.id, client_kind_id: S2I(partner.client_kind_id) }
  const ask = (sku: string, unit: number) =>
    getBillPrice(ware, sku, unit, track, client, card, specialKind(ware))

  const places: [sku: string, unit: number, rate: number][] = [
    [prop_value_id, unitno, 1],
    ['', unitno, 1],
    [prop_value_id, 0, unitrate],
    ['', 0, unitrate],
  ]
  let found: BillPrice = { type: 0, price: 0 }
  for (const [sku, unit, rate] of places) {
    found = ask(sku, unit)
    if (!found.type) continue
    const price = amountOf(found, quantity * rate) * rate
    return { price: F2F(price, DECIMAL_PRICE), pricetype: found.type, discount: found.discount }
  }
  return { price: 0, pricetype: 0, discount: found.discount }
}

/** A price in steps depends on the quantity, in the unit that it is set for. */
const amountOf = ({ type, price }: BillPrice, quantity: number) =>
  type === PRICE_TYPE_STEP
    ? getCartPrice({ quantity, price: 0, pricetype: type, pricedetail: String(price) })
    : S2F(price)
