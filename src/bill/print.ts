import { getDirectPrint } from '@/actions'
import { printBill } from '@/bridges/printBill'
import { S2I } from '@/core/comDriver'
import { BILL_STATE_DRAFT, BILL_STATE_OVER } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { BaseBill } from './BaseBill'
import { packagePrint } from './printRecord'

/** Prints the bill as it stands on the screen; a failure is told and changes nothing. */
const doRunTool = (bill: BaseBill, extra: object = {}) =>
  printBill(bill.form, bill.billtype, (mobile) => ({ ...extra, ...packagePrint(bill, mobile) }))

export async function btnPrintClick(bill: BaseBill) {
  if (bill.loaded) await doRunTool(bill)
}

/** Some companies print a bill only once it is posted. */
export function checkCanPrint({ billstate, form }: BaseBill) {
  const isAllowed = !S2I(lxapp.system?.bill_over_print) || billstate === BILL_STATE_OVER
  if (!isAllowed) form.showError('单据审核之前不能打印！')
  return isAllowed
}

/** Prints a bill that was just saved, where that is wished now or always. Nothing waits for the paper. */
export function printSaved(bill: BaseBill, billstate: number, print: boolean) {
  const setting = billstate === BILL_STATE_DRAFT ? 'draft_direct_print' : 'check_direct_print'
  if (print || getDirectPrint(setting, bill.billtype)) void doRunTool(bill, { save_over: true })
}
