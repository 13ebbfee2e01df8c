/*
 * Derives the pay state of a bill from the amount paid and the amount due.
 */
import { PAY_STATE_ALL_PAY, PAY_STATE_NO_PAY, PAY_STATE_PART_PAY } from '@/core/constants'
import type { Bill } from '../ledger'

/** How far a bill is paid. */
export function payStateOf({ paysumto, billsumto }: Pick<Bill, 'paysumto' | 'billsumto'>) {
  // A bill of 0 counts as fully paid even without a payment, as 0 >= 0.
  if (paysumto >= billsumto) return PAY_STATE_ALL_PAY
  return paysumto ? PAY_STATE_PART_PAY : PAY_STATE_NO_PAY
}
