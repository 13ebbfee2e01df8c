import { lxapp } from '@/core/lxapp'
import { createCaches } from './caches'
import { Cart } from './cart'

declare module '@/core/lxapp' {
  interface LxApp {
    cart: Cart
  }
}

export function createData() {
  createCaches()
  lxapp.cart = new Cart()
}

export * from './caches'
export * from './cart'
