import { hasDirectPrint } from '@/actions'
import { printBill } from '@/bridges/printBill'
import { S2I } from '@/core/comDriver'
import { BILL_STATE_DRAFT, BILL_STATE_OVER } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { BaseBill } from './BaseBill'
import { packagePrint } from './printRecord'

/** Prints the bill as it is on the screen. If that fails, a message is shown and the bill stays unchanged. */
const printCurrentBill = (bill: BaseBill, extra: object = {}) =>
  printBill(bill.form, bill.billtype, (mobile) => ({ ...extra, ...packagePrint(bill, mobile) }))

export async function btnPrintClick(bill: BaseBill) {
  if (bill.loaded) await printCurrentBill(bill)
}

/** Whether the bill may be printed now. Some companies only allow this after posting. */
export function checkCanPrint({ billstate, form }: BaseBill) {
  const isAllowed = !S2I(lxapp.system?.bill_over_print) || billstate === BILL_STATE_OVER
  if (!isAllowed) form.showError('单据审核之前不能打印！')
  return isAllowed
}

/**
 * Prints a bill after it was saved, if the user asked for it (`print`) or has set this kind to be printed always. The
 * page does not wait for the printer.
 */
export function printAfterSave(bill: BaseBill, billstate: number, print: boolean) {
  const setting = billstate === BILL_STATE_DRAFT ? 'draft_direct_print' : 'check_direct_print'
  if (print || hasDirectPrint(setting, bill.billtype))
    void printCurrentBill(bill, { save_over: true })
}
