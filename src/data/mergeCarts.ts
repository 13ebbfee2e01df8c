import type { Cart, CartChange, CartItem, CartProp } from './cart'

/** Adds up the lines that two carts have for the same SKU. If their units differ, the result has the smaller unit. */
function sumLines(own: CartProp, other: CartProp): CartProp {
  const lineWithSmallerUnit = other.unitrate < own.unitrate ? other : own
  const pieces = own.quantity * own.unitrate + other.quantity * other.unitrate
  return { ...lineWithSmallerUnit, quantity: pieces / lineWithSmallerUnit.unitrate }
}

/**
 * Returns the changes to pass to `cart.doChange`, with `isSet`, to add the items of another cart. If both carts contain
 * a SKU, its quantities are added up.
 */
export function changesToMerge(cart: Cart, items: CartItem[]): CartChange[] {
  const mergeLine = (ware: CartItem['ware'], line: CartProp): CartChange => {
    const existingLine = cart.findLine(ware.id, line.prop_value_id)
    return { ware, prop: existingLine ? sumLines(existingLine, line) : line }
  }
  return items.flatMap(({ ware, props }) => props.map((line) => mergeLine(ware, line)))
}
