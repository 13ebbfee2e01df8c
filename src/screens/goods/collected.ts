import { F2F, S2F, S2I } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import type { CartChange, CartItem, CartProp } from '@/data'
import type { Basic } from '@/server/contract'

type PriceTerms = Pick<
  CartProp,
  'unitno' | 'unitrate' | 'retailprice' | 'pricetype' | 'pricedetail'
>

/** A ware in a list of goods. Its prices are those for the chosen bill type and customer or supplier. */
export interface ListedWare extends Basic, Partial<PriceTerms> {
  useprop?: number
  minorder?: number
  handorder?: number
  /** The quantity of this ware in the basket, filled in by `fillCartQuantities`. */
  cartQuantity?: number
  /** Whether the basket has this ware in another unit than the list shows. Filled in by `fillCartQuantities`. */
  hasOtherUnitInCart?: boolean
}

const findBasketItem = (id: unknown, lines: CartItem[]) =>
  lines.find(({ ware }) => String(ware.id) === String(id))

export function fillCartQuantities(rows: ListedWare[], lines: CartItem[]) {
  const items = new Map(lines.map((item) => [String(item.ware.id), item]))
  for (const row of rows) {
    const item = items.get(String(row.id))
    row.cartQuantity = item?.quantity ?? 0
    row.hasOtherUnitInCart = item?.props.some(({ unitno }) => S2I(unitno) !== S2I(row.unitno))
  }
}

/** Returns the number of different goods in a basket, their quantity and their amount. */
export function sumUp(lines: CartItem[]) {
  const quantity = lines.reduce((sum, line) => sum + line.quantity, 0)
  const sumto = lines.reduce((sum, line) => sum + line.sumto, 0)
  return {
    kindCount: lines.length,
    quantity: F2F(quantity, DECIMAL_QUANTITY),
    sumto: F2F(sumto, DECIMAL_SUMTO),
  }
}

/**
 * Creates a change of the basket's line of this ware. If there is no such line, or several, the change is for a line
 * without a SKU, with the unit and price from the list of goods.
 */
export function createCartChange(row: ListedWare, quantity: number, lines: CartItem[]): CartChange {
  const { id, name, minorder, handorder } = row
  const linesOfWare = findBasketItem(id, lines)?.props ?? []
  const isLineUnambiguous = linesOfWare.length === 1
  const line = isLineUnambiguous ? linesOfWare[0] : createLineFromListedWare(row)
  return {
    ware: { id, name, minorder, handorder },
    prop: { ...line, selected: 1, quantity },
  }
}

/** Creates a basket line without a SKU. Its unit and price are those that the list of goods shows. */
function createLineFromListedWare(row: ListedWare) {
  const { unitno, unitrate, clientprice, retailprice, pricetype, pricedetail } = row
  const price = S2F(clientprice)
  return { prop_value_id: '', unitno, unitrate, price, retailprice, pricetype, pricedetail }
}

/** Whether the basket has exactly one line of a ware. Only then is it clear which line to change. */
export function hasSingleBasketLine({ id }: ListedWare, basket: CartItem[]) {
  const linesOfWare = findBasketItem(id, basket)?.props
  return linesOfWare?.length === 1
}
