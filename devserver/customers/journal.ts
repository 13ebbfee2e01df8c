import { BILL_STATE_CANCEL, BILL_STATE_CHECKED, BILL_STATE_DRAFT } from '@/core/constants'
import { now, type Bill } from '../ledger'

/** Writes down who did what with an order or a return, for its customer to read. */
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

/** Writes down the state that the staff have given an order. */
export function logOrderState(bill: Bill, creator_name: string) {
  const step = stateLabels[bill.billstate]
  if (step) addLogEntry(bill, creator_name, step)
}
