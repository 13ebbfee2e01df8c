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
 * Returns the id of the action that opens the editor ('edit') or withdraws the approval ('uncheck') for this type of
 * bill. Returns 0 if there is none.
 */
export function getBillAction(billtype: number, action_name: string): number {
  const hasEditor = billEditors.some(([type]) => type === billtype)
  if (!hasEditor) return 0
  // The actions that open the editors have the same ids as the bill types.
  if (action_name === 'edit') return billtype
  if (action_name === 'uncheck') return uncheckActionOf(billtype)
  return 0
}

/**
 * Returns the id of the action that withdraws a bill's approval. These ids follow the order of the bill types, with a
 * separate series for customers' orders.
 */
function uncheckActionOf(billtype: number) {
  const isForOrder = billtype < KVS_BILLTYPE_BUY
  if (isForOrder) return ACTION_PLQ_ORDER_UNCHECK + (billtype - PLQ_ORDER_BILLTYPE)
  return ACTION_BUY_BILL_UNCHECK + (billtype - KVS_BILLTYPE_BUY)
}

/** Opens the editor for a bill. Does nothing if there is no editor for this type of bill. */
export async function getBillEdit(billtype: number, billid: number, param: PageParam = {}) {
  const editAction = getBillAction(billtype, 'edit')
  if (!editAction) return
  param.billid = billid
  return runAction(editAction, param)
}
