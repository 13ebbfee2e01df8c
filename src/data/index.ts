import { onStored } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { createCaches } from './caches'
import type { Cart } from './cart'
import { cartKeeping } from './cartKeeping'
import { OperatorService } from './operatorService'
import { leave } from './session'

declare module '@/core/lxapp' {
  interface LxApp {
    cart: Cart
    operatorService: OperatorService
  }
}

/**
 * Creates the caches and the cart, and starts to check regularly whether the user is still signed in. Call once when
 * the client starts.
 */
export function createData() {
  createCaches()
  cartKeeping.openLastCart()
  lxapp.cart = cartKeeping.cart
  lxapp.leave = leave
  lxapp.operatorService = new OperatorService()
  onStored(reloadCart)
}

/** Called when another tab has stored something. Reloads the cart or the goods for a bill if they have changed. */
function reloadCart(storageKey: string) {
  const storedCarts = [cartKeeping, ...Object.values(lxapp.billCache)]
  const changedCart = storedCarts.find((cart) => cart?.storageKey === storageKey)
  changedCart?.load()
}

export { askAddresses } from './addresses'
export * from './billCache'
export * from './caches'
export * from './cart'
export { cartKeeping, checkout } from './cartKeeping'
export { CartOrder } from './cartOrder'
export { asBillRows } from './orderRecord'
export * from './session'
