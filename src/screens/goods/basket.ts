import { lxapp } from '@/core/lxapp'
import { Cart, getBillCache, type BillCache, type CartChange, type CartItem } from '@/data'

/**
 * Where picked goods are collected: in a cart, which belongs to a customer or to a page that picks goods, or in the
 * cache for the next new bill of a type.
 */
export type Basket = Cart | BillCache

/**
 * Returns the basket for a page with these parameters. In mode 'select', the page picks goods for another page and uses
 * its cart. Otherwise it uses the cache for the next bill or, without a bill type, the customer's cart.
 */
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

/** Changes the quantities of lines by `quantity`, which is 1 or -1. With `isSet`, sets them to `quantity`. */
export function changeBasket(basket: Basket, changes: CartChange[], isSet = false) {
  if (!(basket instanceof Cart)) basket.addDetail(changes, isSet)
  else if (isSet) basket.set(changes)
  else basket.add(changes)
}
