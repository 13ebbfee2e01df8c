import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Cart, CartItem } from '@/data'
import { preloadRecords } from '@/server'

/**
 * Loads the full records of the picked goods into the cache, because the bill needs them. If a ware no longer exists,
 * removes it from the cart and throws an error with a message for the user.
 */
export async function checkPickedWares(cart: Cart) {
  await loadWares(cart)
  for (const item of cart.data) {
    const { id, name } = item.ware
    if (await existsWare(id)) continue
    removeFromCart(cart, item)
    throw new Error(`商品“${name}”已不存在，请确认其余商品！`)
  }
}

/** Loads all goods with one request, so that `existsWare` finds them in the cache. */
function loadWares(cart: Cart) {
  const billRows = cart.data.map(({ ware }) => ({ ware_id: ware.id }))
  return preloadRecords({ detail: billRows })
}

async function existsWare(id: CartItem['ware']['id']) {
  const needsAllFields = true
  const record = await lxapp.cache[KVS_BASICTYPE_WARE]?.getData(id, needsAllFields)
  return !!record?.id
}

function removeFromCart(cart: Cart, { ware, props: lines }: CartItem) {
  const removals = lines.map((line) => ({ ware, prop: { ...line, quantity: 0 } }))
  cart.set(removals)
}
