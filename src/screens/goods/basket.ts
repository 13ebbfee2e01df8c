import { lxapp } from '@/core/lxapp'
import { Cart, getBillCache, type BillCache, type CartChange, type CartItem } from '@/data'

/**
 * Where picked goods are collected:
 * - `Cart`: the cart of a customer, or the goods picked for an open bill.
 * - `BillCache`: the goods for the next new bill. There is one for each type in `quickBillTypes`.
 */
export type Basket = Cart | BillCache

/**
 * Returns the basket for a page with these parameters:
 * - Mode 'select': the cart that the caller has passed, or a new one.
 * - With a type in `quickBillTypes`: the goods for the next new bill of this type.
 * - Otherwise: the customer's cart.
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

/** Changes lines of a basket. Each `quantity` is 1 or -1 or, with `replacesQuantity`, the new quantity of the line. */
export function changeBasket(basket: Basket, changes: CartChange[], replacesQuantity = false) {
  if (!(basket instanceof Cart)) basket.addDetail(changes, replacesQuantity)
  else if (replacesQuantity) basket.set(changes)
  else basket.add(changes)
}
