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
 * The id of the action that edits bills of this type ('edit'), or of the right to withdraw their approval
 * ('uncheck'). 0 if there is none.
 */
export function getBillAction(billtype: number, action_name: string): number {
  if (!billEditors.some(([type]) => type === billtype)) return 0
  if (action_name === 'edit') return billtype
  if (action_name !== 'uncheck') return 0
  return billtype < KVS_BILLTYPE_BUY
    ? billtype - PLQ_ORDER_BILLTYPE + ACTION_PLQ_ORDER_UNCHECK
    : billtype - KVS_BILLTYPE_BUY + ACTION_BUY_BILL_UNCHECK
}

/** Opens the editor of a bill. Does nothing if bills of this type cannot be edited. */
export async function getBillEdit(billtype: number, billid: number, param: PageParam = {}) {
  const action = getBillAction(billtype, 'edit')
  return action ? runAction(action, Object.assign(param, { billid })) : undefined
}
