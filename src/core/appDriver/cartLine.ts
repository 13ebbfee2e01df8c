import { DECIMAL_QUANTITY, PRICE_TYPE_STEP } from '../constants'
import { F2F, S2F, S2I } from '../comDriver'

export interface PricedLine {
  quantity: number
  price: number
  pricetype?: number
  /** Quantity steps: p0, q1, p1, q2, p2 as text or list. */
  pricedetail?: string | unknown[]
}

/** The price of a cart line: with quantity steps the one that is reached, without any its own. */
export function getCartPrice({ quantity, price, pricetype, pricedetail }: PricedLine): number {
  if (S2I(pricetype) !== PRICE_TYPE_STEP || !pricedetail?.length) return price

  const steps = typeof pricedetail === 'string' ? pricedetail.split(',') : pricedetail
  const [p0, q1, p1, q2, p2] = steps
  const reached = (from: unknown) => {
    const least = F2F(from, DECIMAL_QUANTITY)
    return least > 0 && quantity >= least
  }
  if (steps.length >= 5 && reached(q2)) return S2F(p2)
  if (steps.length >= 3 && reached(q1)) return S2F(p1)
  return F2F(p0, DECIMAL_QUANTITY)
}

/** The new quantity of a cart line: `changequantity` itself when set, else one unit up or down. */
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
