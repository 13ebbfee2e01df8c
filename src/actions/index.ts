/*
 * Gives the action modules one common entry point and extends the type of the shared lxapp with
 * the action table. createActions assigns that table, so it must run before actions are looked up
 * there.
 */
import { lxapp } from '@/core/lxapp'
import { createActionRegistry, type ActionRecord } from './registry'

declare module '@/core/lxapp' {
  interface LxApp {
    action: Record<number, ActionRecord | undefined>
  }
}

export function createActions() {
  lxapp.action = createActionRegistry()
}

export * from './addresses'
export * from './billActions'
export * from './functionGroups'
export * from './limit'
export * from './pickers'
export * from './printSettings'
export { getBasicAction, type RecordOperation } from './registry'
export { runAction } from './runAction'
export * from './tiles'
