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

export * from './billActions'
export * from './limit'
export * from './names/basic'
export { getBasicAction } from './registry'
export { runAction } from './runAction'
