import { getNoLimit } from '@/actions/limit'
import { ACTION_DISPLAY_OTHER_BILL, CREATE_TYPE_PERSON } from '@/core/constants'
import type { Bill } from './ledger'
import type { Caller } from './methods/caller'
import { Refusal } from './refusal'
import { membershipOf } from './world'

export function hasRight(caller: Caller, action: number): boolean {
  const { isadmin, limit } = membershipOf(caller)
  return isadmin || getNoLimit(action) || limit.some((id) => Number(id) === action)
}

/** Refuses the request unless the caller has at least one of these rights. */
export function requireRight(caller: Caller, ...actions: number[]) {
  if (!actions.some((action) => hasRight(caller, action)))
    throw new Refusal('您没有使用此功能的权限！')
}

export const isOwnBill = ({ person }: Caller, { creatortype, creator_id }: Bill) =>
  creatortype === CREATE_TYPE_PERSON && creator_id === person.id

/**
 * Refuses access to a bill without the right to its type. Bills by other staff need an extra right, bills by
 * customers do not.
 */
export function requireBillAccess(caller: Caller, bill: Bill) {
  requireRight(caller, bill.billtype)
  if (bill.creatortype !== CREATE_TYPE_PERSON || isOwnBill(caller, bill)) return
  if (!hasRight(caller, ACTION_DISPLAY_OTHER_BILL)) throw new Refusal('您没有查看他人单据权限！')
}
