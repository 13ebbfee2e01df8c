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
  if (action_name === 'edit') return editActionOf(billtype)
  if (action_name === 'uncheck') return uncheckActionOf(billtype)
  return 0
}

/** The actions that open the editors have the same ids as the bill types. */
const editActionOf = (billtype: number) => billtype

/**
 * The ids of the "uncheck" actions follow the order of the bill types. Customers' orders have a separate series of ids.
 */
function uncheckActionOf(billtype: number) {
  const isForOrder = billtype < KVS_BILLTYPE_BUY
  const firstBilltype = isForOrder ? PLQ_ORDER_BILLTYPE : KVS_BILLTYPE_BUY
  const firstAction = isForOrder ? ACTION_PLQ_ORDER_UNCHECK : ACTION_BUY_BILL_UNCHECK
  const positionInSeries = billtype - firstBilltype
  return firstAction + positionInSeries
}

/** Opens the editor for a bill. Does nothing if there is no editor for this type of bill. */
export async function getBillEdit(billtype: number, billid: number, param: PageParam = {}) {
  const editAction = getBillAction(billtype, 'edit')
  if (!editAction) return
  param.billid = billid
  return runAction(editAction, param)
}
