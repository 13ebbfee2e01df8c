import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Cart } from '@/data'
import { preloadRecords } from '@/server'

/**
 * Loads the full records of the picked goods, as the bill needs them. If a ware no longer exists, it is removed from
 * the cart, and the function throws an error with a message for the user.
 */
export async function loadPickedWares(cart: Cart) {
  await preloadRecords({ detail: cart.data.map(({ ware }) => ({ ware_id: ware.id })) })
  const needsAllFields = true
  for (const { ware, props } of cart.data) {
    const record = await lxapp.cache[KVS_BASICTYPE_WARE]?.getData(ware.id, needsAllFields)
    if (record?.id) continue
    // The quantity 0 removes a line from the cart.
    cart.set(props.map((line) => ({ ware, prop: { ...line, quantity: 0 } })))
    throw new Error(`商品“${ware.name}”已不存在，请确认其余商品！`)
  }
}
