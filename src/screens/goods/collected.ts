import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import type { CartChange, CartItem, CartProp } from '@/data'
import type { Basic } from '@/server/contract'

/** A row of the data source `warelist`. Its prices are those for the bill type and partner. */
export interface ListedWare extends Basic {
  useprop?: number
  /** The quantity in the basket, filled in by `fillCartQuantities`. */
  cartQuantity?: number
}

const findBasketItem = (id: unknown, lines: CartItem[]) =>
  lines.find(({ ware }) => String(ware.id) === String(id))

/** Sets `cartQuantity` of each row to the quantity in the basket. */
export function fillCartQuantities(rows: ListedWare[], lines: CartItem[]) {
  const quantities = new Map(lines.map(({ ware, quantity }) => [String(ware.id), quantity]))
  for (const row of rows) row.cartQuantity = quantities.get(String(row.id)) ?? 0
}

/** Number of different goods in the basket, total quantity and total amount. */
export function sumUp(lines: CartItem[]) {
  const sum = (name: 'quantity' | 'sumto') => lines.reduce((all, line) => all + line[name], 0)
  return {
    kind: lines.length,
    quantity: F2F(sum('quantity'), DECIMAL_QUANTITY),
    sumto: F2F(sum('sumto'), DECIMAL_SUMTO),
  }
}

/**
 * The basket change for a ware's new quantity, or for a step up or down. If the basket has exactly one line of the
 * ware, its SKU, unit and price are kept.
 */
export function createCartChange(row: ListedWare, quantity: number, lines: CartItem[]): CartChange {
  const { id, name, minorder, handorder } = row as ListedWare & CartProp
  const existingLines = findBasketItem(id, lines)?.props ?? []
  const line = existingLines.length === 1 ? existingLines[0] : createListedLine(row)
  return {
    ware: { id, name, minorder, handorder } as CartChange['ware'],
    prop: { ...line, selected: 1, quantity },
  }
}

/** A basket line for the ware as a whole, in the unit and at the price of the list. */
function createListedLine(row: ListedWare) {
  const { unitno, unitrate, clientprice, retailprice, pricetype, pricedetail } = row as ListedWare &
    CartProp
  const price = S2F(clientprice)
  return { prop_value_id: '', unitno, unitrate, price, retailprice, pricetype, pricedetail }
}

/** Whether the basket has exactly one line of a ware. Only then it is clear which line a quantity belongs to. */
export const hasSingleLine = (row: ListedWare, lines: CartItem[]) =>
  findBasketItem(row.id, lines)?.props.length === 1
