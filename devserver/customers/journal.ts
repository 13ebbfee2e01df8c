import { BILL_STATE_CANCEL, BILL_STATE_CHECKED, BILL_STATE_DRAFT } from '@/core/constants'
import { now, type Bill } from '../ledger'

/** Adds an entry to the history of an order or a return: who did what. The customer can read it. */
export function addLogEntry(
  bill: Bill,
  creator_name: string,
  logname: string,
  memo = '',
  createtime = now(),
) {
  bill.journal = [...(bill.journal ?? []), { createtime, creator_name, logname, memo }]
}

const stateLabels: Record<number, string | undefined> = {
  [BILL_STATE_DRAFT]: '修改订单',
  [BILL_STATE_CHECKED]: '审核订单',
  [BILL_STATE_CANCEL]: '取消订单',
}

/** Adds an entry for the state that staff have given to an order. */
export function logOrderState(bill: Bill, creator_name: string) {
  const step = stateLabels[bill.billstate]
  if (step) addLogEntry(bill, creator_name, step)
}
