import { lxapp } from '@/core/lxapp'
import { Cart } from './cart'

declare module '@/core/lxapp' {
  interface LxApp {
    cart: Cart
  }
}

export function createData() {
  lxapp.cart = new Cart()
}

/** Another operator or company starts with nothing of the one before. */
export function clearCaches() {}

export function loadBillCache() {}

export * from './cart'
