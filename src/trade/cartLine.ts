import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_QUANTITY, PRICE_TYPE_STEP } from '@/core/constants'
import { quantityPrices, splitSteps } from './priceSteps'

export interface PricedLine {
  quantity: number
  price: number
  pricetype?: number
  /** Prices that depend on the quantity (see `priceSteps.ts`). */
  pricedetail?: string | unknown[]
}

/** The price of a cart line. It depends on the quantity if the goods are priced in steps. */
export function getCartPrice({ quantity, price, pricetype, pricedetail }: PricedLine): number {
  if (S2I(pricetype) !== PRICE_TYPE_STEP || !pricedetail?.length) return price
  const reachedPrices = quantityPrices(pricedetail).filter(({ from }) => quantity >= from)
  const firstPrice = F2F(splitSteps(pricedetail).stepprice0, DECIMAL_QUANTITY)
  return reachedPrices.at(-1)?.price ?? firstPrice
}

/**
 * The new quantity of a cart line. With `isset` it becomes `changequantity`. Otherwise it goes up or down by one,
 * depending on the sign of `changequantity`.
 */
export function getCartQuantity(
  oldquantity: number,
  unitrate: number,
  isset: boolean,
  changequantity: number,
  _minorder?: number,
  _handorder?: number,
): number {
  const step = changequantity > 0 ? 1 : -1
  const quantity = isset ? Math.max(changequantity, 0) : oldquantity + step
  return F2F((quantity * unitrate) / unitrate, DECIMAL_QUANTITY)
}
