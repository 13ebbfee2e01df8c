import { lxapp } from '@/core/lxapp'
import { createRegistry, type ActionRecord } from './registry'

declare module '@/core/lxapp' {
  interface LxApp {
    action: Record<number, ActionRecord | undefined>
  }
}

export function createActions() {
  lxapp.action = createRegistry()
}

export * from './addresses'
export * from './billActions'
export * from './classTree'
export * from './functionGroups'
export * from './goods'
export * from './limit'
export * from './names/basic'
export * from './names/bill'
export * from './names/card'
export * from './names/design'
export * from './names/order'
export * from './names/rules'
export * from './pickers'
export * from './priceTrack'
export * from './printSettings'
export { getBasicAction, type ActionWord } from './registry'
export { runAction } from './runAction'
export * from './shelfLife'
export * from './tiles'
export * from './wareStyle'
