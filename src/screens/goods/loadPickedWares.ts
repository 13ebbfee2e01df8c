import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Cart, CartItem } from '@/data'
import { preloadRecords } from '@/server'

/**
 * Loads the full records of the picked goods, as the bill needs them. If a ware no longer exists, it is removed from
 * the cart, and the function throws an error with a message for the user.
 */
export async function loadPickedWares(cart: Cart) {
  const billRows = cart.data.map(({ ware }) => ({ ware_id: ware.id }))
  await preloadRecords({ detail: billRows })
  const needsAllFields = true
  for (const item of cart.data) {
    const { id, name } = item.ware
    const record = await lxapp.cache[KVS_BASICTYPE_WARE]?.getData(id, needsAllFields)
    if (record?.id) continue
    removeFromCart(cart, item)
    throw new Error(`商品“${name}”已不存在，请确认其余商品！`)
  }
}

function removeFromCart(cart: Cart, { ware, props: lines }: CartItem) {
  const removals = lines.map((line) => ({ ware, prop: { ...line, quantity: 0 } }))
  cart.set(removals)
}
