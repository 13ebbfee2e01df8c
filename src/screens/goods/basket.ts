import { lxapp } from '@/core/lxapp'
import { Cart, getBillCache, type BillCache, type CartChange, type CartItem } from '@/data'

/**
 * Where picked goods are collected: in a cart (of a picker page, or the customer's own), or for the next bill of a
 * type.
 */
export type Basket = Cart | BillCache

export function basketForPage(param: {
  mode?: string
  cart?: unknown
  billtype?: unknown
}): Basket {
  if (param.mode === 'select') return param.cart instanceof Cart ? param.cart : new Cart()
  return getBillCache(param.billtype) ?? lxapp.cart
}

export const basketItems = (basket: Basket): CartItem[] =>
  basket instanceof Cart ? basket.data : basket.detail

/** Raises or lowers the quantities of lines, or replaces them with `isSet`. */
export function changeBasket(basket: Basket, changes: CartChange[], isSet = false) {
  if (!(basket instanceof Cart)) basket.addDetail(changes, isSet)
  else if (isSet) basket.set(changes)
  else basket.add(changes)
}
