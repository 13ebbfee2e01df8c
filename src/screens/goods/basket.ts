import { lxapp } from '@/core/lxapp'
import { Cart, getBillCache, type BillCache, type CartChange, type CartItem } from '@/data'

/** Where picked goods go: a picker's own cart, or what waits for the next bill of a type. */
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

/** Steps lines up or down, or with `isSet` gives them their quantities. */
export function changeBasket(basket: Basket, changes: CartChange[], isSet = false) {
  if (!(basket instanceof Cart)) basket.addDetail(changes, isSet)
  else if (isSet) basket.set(changes)
  else basket.add(changes)
}
