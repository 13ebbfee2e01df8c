import { getPrintMode } from '@/actions'
import { showError } from '@/core/appDriver'
import { PRINT_MODE_BLUE, TASK_PRINT_DIRECT } from '@/core/constants'
import { messageOf } from '@/core/http'
import { PLEASE_WAIT, type Form } from '@/framework'
import { runTool } from '@/server'
import { templatePrint } from './posPrinter'
import type { PrintRecord } from './receipt'

/**
 * Prints a bill on the Bluetooth receipt printer or with the print tool (a program in the shop's network), depending on
 * the settings of this phone. Returns whether the bill was sent. Errors are shown here, even if the page was closed.
 *
 * `createRecord` returns the data to print. `mobile` is true for the receipt printer, which needs another format.
 */
export async function printBill(
  form: Pick<Form, 'load'>,
  billtype: number,
  createRecord: (mobile: boolean) => PrintRecord,
  task = TASK_PRINT_DIRECT,
): Promise<boolean> {
  const usesReceiptPrinter = getPrintMode() === PRINT_MODE_BLUE
  if (usesReceiptPrinter) return templatePrint(`mobile_print_${billtype}`, createRecord(true))

  try {
    await form.load(() => runTool(task, billtype, createRecord(false)), PLEASE_WAIT)
    return true
  } catch (error) {
    void showError(messageOf(error as Error))
    return false
  }
}
