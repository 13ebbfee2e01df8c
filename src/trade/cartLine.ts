import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_QUANTITY, PRICE_TYPE_STEP } from '@/core/constants'
import { priceAtQuantity } from './priceSteps'

export interface PricedLine {
  quantity: number
  price: number
  pricetype?: number
  /** The prices for different quantities, if the price depends on the quantity (see `priceSteps.ts`). */
  pricedetail?: string | unknown[]
}

/** Returns the price of a cart line for its quantity. With the price type "step", larger quantities can cost less. */
export function getCartPrice({ quantity, price, pricetype, pricedetail }: PricedLine): number {
  const dependsOnQuantity = S2I(pricetype) === PRICE_TYPE_STEP && !!pricedetail?.length
  return dependsOnQuantity ? priceAtQuantity(pricedetail, quantity) : price
}

/**
 * Returns the new quantity of a cart line. With `isset`, this is `changequantity`. Otherwise, the old quantity goes up
 * or down by 1, depending on the sign of `changequantity`.
 */
export function getCartQuantity(
  oldquantity: number,
  unitrate: number,
  isset: boolean,
  changequantity: number,
): number {
  const step = changequantity > 0 ? 1 : -1
  const quantity = isset ? Math.max(changequantity, 0) : oldquantity + step
  // `unitrate` cancels out. A `unitrate` of 0 would make the quantity 0, but the cart replaces this `unitrate` by 1.
  return F2F((quantity * unitrate) / unitrate, DECIMAL_QUANTITY)
}
