import { lxapp } from '@/core/lxapp'
import { createCaches } from './caches'
import { Cart } from './cart'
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
  lxapp.cart = new Cart()
  lxapp.leave = leave
  lxapp.operatorService = new OperatorService()
}

export * from './billCache'
export * from './caches'
export * from './cart'
export * from './session'
