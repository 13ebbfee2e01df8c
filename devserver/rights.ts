import { getNoLimit } from '@/actions/limit'
import type { Caller } from './methods/caller'
import { Refusal } from './refusal'
import { membershipOf } from './world'

/** Refuses what the caller has no right to. */
export function requireRight(caller: Caller, action: number) {
  const { isadmin, limit } = membershipOf(caller)
  if (isadmin || getNoLimit(action) || limit.some((id) => Number(id) === action)) return
  throw new Refusal('您没有使用此功能的权限！')
}
