import { lxapp } from '@/core/lxapp'
import { Cart, getBillCache, type BillCache, type CartChange, type CartItem } from '@/data'

/** Where picked goods go: a picker's own cart, or what waits for the next bill of a type. */
export type Basket = Cart | BillCache

export function basketOf(param: { mode?: string; cart?: unknown; billtype?: unknown }): Basket {
  if (param.mode === 'select') return param.cart instanceof Cart ? param.cart : new Cart(true)
  return getBillCache(param.billtype) ?? lxapp.cart
}

export const itemsOf = (basket: Basket): CartItem[] =>
  basket instanceof Cart ? basket.data : basket.detail

export const itemOf = (basket: Basket, id: unknown) =>
  itemsOf(basket).find(({ ware }) => String(ware.id) === String(id))

/** Steps lines up or down, or with `isSet` gives them their quantities. */
export function change(basket: Basket, changes: CartChange[], isSet = false) {
  if (!(basket instanceof Cart)) basket.addDetail(changes, isSet)
  else if (isSet) basket.set(changes, true)
  else basket.add(changes)
}

/** A row of the goods list. */
export interface PickRow {
  id: number
  name: string
  code?: string
  imagepath?: string
  barcode?: string
  standard?: string
  waretype?: string
  buyprice?: number
  orderprice?: number
  /** It comes in SKUs, which its own page offers. */
  useprop?: number
  minorder?: number
  handorder?: number
  unitno?: number
  unitrate?: number
  clientprice?: number
  retailprice?: number
  pricetype?: number
  pricedetail?: string
  /** How many are picked; written by the list. */
  cartQuantity?: number
}

/** One more or one less of a ware without SKUs, in the unit in which it has been picked so far. */
export function step(basket: Basket, row: PickRow, quantity: 1 | -1) {
  const { id, name, minorder, handorder } = row
  const line = itemOf(basket, id)?.props[0] ?? { ...row, price: row.clientprice }
  change(basket, [{ ware: { id, name, minorder, handorder }, prop: { ...line, quantity } }])
}
