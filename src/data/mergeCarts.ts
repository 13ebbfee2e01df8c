import type { Cart, CartChange, CartItem, CartProp } from './cart'

/** One line of both; where their units differ, in the smaller one. */
function sumLines(own: CartProp, other: CartProp): CartProp {
  const line = other.unitrate < own.unitrate ? other : own
  const pieces = own.quantity * own.unitrate + other.quantity * other.unitrate
  return { ...line, quantity: pieces / line.unitrate }
}

/** What brings the lines of another cart into this one; lines that both have are added up. */
export const changesToMerge = (cart: Cart, items: CartItem[]): CartChange[] =>
  items.flatMap(({ ware, props }) =>
    props.map((line) => {
      const own = cart.line(ware.id, line.prop_value_id)
      return { ware, prop: own ? sumLines(own, line) : line }
    }),
  )
