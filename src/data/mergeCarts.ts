import type { Cart, CartChange, CartItem, CartProp } from './cart'

/** Adds up the lines that two carts have for the same SKU. If their units differ, the result has the smaller unit. */
function sumLines(own: CartProp, other: CartProp): CartProp {
  const lineWithSmallerUnit = other.unitrate < own.unitrate ? other : own
  const pieces = own.quantity * own.unitrate + other.quantity * other.unitrate
  return { ...lineWithSmallerUnit, quantity: pieces / lineWithSmallerUnit.unitrate }
}

/** The changes that add the lines of another cart to this one. Lines that both carts have are added up. */
export const changesToMerge = (cart: Cart, items: CartItem[]): CartChange[] =>
  items.flatMap(({ ware, props }) =>
    props.map((line) => {
      const own = cart.line(ware.id, line.prop_value_id)
      return { ware, prop: own ? sumLines(own, line) : line }
    }),
  )
