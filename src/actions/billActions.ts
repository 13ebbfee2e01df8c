import {
  ACTION_BUY_BILL_UNCHECK,
  ACTION_PLQ_ORDER_UNCHECK,
  KVS_BILLTYPE_BUY,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'
import type { PageParam } from '@/core/pages'
import { billEditors } from './registry'
import { runAction } from './runAction'

/**
 * Returns the id of an action for bills of this type, or 0 if there is none. The action 'edit' opens a bill in its
 * editor, and 'uncheck' withdraws the approval of a bill.
 */
export function getBillAction(billtype: number, action_name: string): number {
  const hasEditor = billEditors.some(([type]) => type === billtype)
  if (!hasEditor) return 0
  if (action_name === 'edit') return billtype
  if (action_name === 'uncheck') return uncheckActionOf(billtype)
  return 0
}

/**
 * The ids of these actions are in the same order as the bill types. Bills for customers' orders have their own series
 * of ids.
 */
function uncheckActionOf(billtype: number) {
  const isForOrder = billtype < KVS_BILLTYPE_BUY
  return isForOrder
    ? ACTION_PLQ_ORDER_UNCHECK + (billtype - PLQ_ORDER_BILLTYPE)
    : ACTION_BUY_BILL_UNCHECK + (billtype - KVS_BILLTYPE_BUY)
}

/** Opens the editor for a bill. Does nothing if there is no editor for this type of bill. */
export async function getBillEdit(billtype: number, billid: number, param: PageParam = {}) {
  const action = getBillAction(billtype, 'edit')
  return action ? runAction(action, Object.assign(param, { billid })) : undefined
}
