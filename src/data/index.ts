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

export function createData() {
  createCaches()
  cartKeeping.openLastCart()
  lxapp.cart = cartKeeping.cart
  lxapp.leave = leave
  lxapp.operatorService = new OperatorService()
  // When another tab changes the cart or the goods collected for a bill, this tab loads them again.
  onStored((key) => {
    const storedCarts = [cartKeeping, ...Object.values(lxapp.billCache)]
    const changedCart = storedCarts.find((cart) => cart?.storageKey === key)
    changedCart?.load()
  })
}

export { askAddresses } from './addresses'
export * from './billCache'
export * from './caches'
export * from './cart'
export { cartKeeping, checkout } from './cartKeeping'
export { CartOrder } from './cartOrder'
export { asBillRows } from './orderRecord'
export * from './session'
