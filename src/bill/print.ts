import { getDirectPrint } from '@/actions'
import { printBill } from '@/bridges/printBill'
import { BILL_STATE_DRAFT } from '@/core/constants'
import type { BaseBill } from './BaseBill'
import { packagePrint } from './printRecord'

/** Prints the bill as it stands on the screen; a failure is told and changes nothing. */
const doRunTool = (bill: BaseBill, extra: object = {}) =>
  printBill(bill.form, bill.billtype, (mobile) => ({ ...extra, ...packagePrint(bill, mobile) }))

export async function btnPrintClick(bill: BaseBill) {
  if (bill.loaded) await doRunTool(bill)
}

/** Prints a bill that was just saved, where that is wished now or always. Nothing waits for the paper. */
export function printSaved(bill: BaseBill, billstate: number, print: boolean) {
  const wish = billstate === BILL_STATE_DRAFT ? 'draft_direct_print' : 'check_direct_print'
  if (print || getDirectPrint(wish, bill.billtype)) void doRunTool(bill, { save_over: true })
}
