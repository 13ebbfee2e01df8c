import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import type { CartChange, CartItem, CartProp } from '@/data'
import type { Basic } from '@/server/contract'

/** A ware of the source `warelist`, priced for a bill and its partner. */
export interface ListedWare extends Basic {
  useprop?: number
  /** How much of it has been collected; the client writes it into the row. */
  cartQuantity?: number
}

const findItem = (id: unknown, lines: CartItem[]) =>
  lines.find(({ ware }) => String(ware.id) === String(id))

/** Writes into the rows how much of each ware has been collected. */
export function fillCartQuantities(rows: ListedWare[], lines: CartItem[]) {
  const quantities = new Map(lines.map(({ ware, quantity }) => [String(ware.id), quantity]))
  for (const row of rows) row.cartQuantity = quantities.get(String(row.id)) ?? 0
}

/** How many goods have been collected, how much of them and for how much. */
export function sumUp(lines: CartItem[]) {
  const sum = (name: 'quantity' | 'sumto') => lines.reduce((all, line) => all + line[name], 0)
  return {
    kind: lines.length,
    quantity: F2F(sum('quantity'), DECIMAL_QUANTITY),
    sumto: F2F(sum('sumto'), DECIMAL_SUMTO),
  }
}

/** Some more or less of a ware. What was entered before stays in its SKU and unit and at its price. */
export function createCartChange(row: ListedWare, quantity: number, lines: CartItem[]): CartChange {
  const { id, name, minorder, handorder, clientprice, ...terms } = row as ListedWare & CartProp
  const { unitno, unitrate, retailprice, pricetype, pricedetail } = terms
  const price = S2F(clientprice)
  const newLine = {
    prop_value_id: '',
    unitno,
    unitrate,
    price,
    retailprice,
    pricetype,
    pricedetail,
  }
  const existingLines = findItem(id, lines)?.props ?? []
  return {
    ware: { id, name, minorder, handorder } as CartChange['ware'],
    prop: { ...(existingLines.length === 1 ? existingLines[0] : newLine), selected: 1, quantity },
  }
}

/** Whether just one SKU, or the ware itself, was entered: a step goes there. */
export const hasSingleLine = (row: ListedWare, lines: CartItem[]) =>
  findItem(row.id, lines)?.props.length === 1
