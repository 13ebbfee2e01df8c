import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Cart, CartItem } from '@/data'
import { preloadRecords } from '@/server'

/**
 * Loads the records of all picked goods, with the fields that the bill needs. If a record cannot be found any more,
 * removes its ware from the cart and throws an error with a message for the user.
 */
export async function removeDeletedWare(cart: Cart) {
  await loadWares(cart)
  const deletedItem = await findDeletedItem(cart)
  if (!deletedItem) return
  removeFromCart(cart, deletedItem)
  throw new Error(`商品“${deletedItem.ware.name}”已不存在，请确认其余商品！`)
}

/** Loads several goods at the same time. `findDeletedItem` alone would load them one by one. */
function loadWares(cart: Cart) {
  const billRows = cart.data.map(({ ware }) => ({ ware_id: ware.id }))
  return preloadRecords({ detail: billRows })
}

async function findDeletedItem(cart: Cart) {
  const loadsFieldsForBill = true
  for (const item of cart.data) {
    const record = await lxapp.cache[KVS_BASICTYPE_WARE]?.getData(item.ware.id, loadsFieldsForBill)
    if (!record?.id) return item
  }
  return undefined
}

function removeFromCart(cart: Cart, { ware, props: lines }: CartItem) {
  const removals = lines.map((line) => ({ ware, prop: { ...line, quantity: 0 } }))
  cart.set(removals)
}
