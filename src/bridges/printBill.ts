import { getPrintMode } from '@/actions'
import { showError } from '@/core/appDriver'
import { PRINT_MODE_BLUE, TASK_PRINT_DIRECT } from '@/core/constants'
import { messageOf } from '@/core/http'
import { PLEASE_WAIT, type Form } from '@/framework'
import { runTool } from '@/server'
import { templatePrint } from './posPrinter'
import type { PrintRecord } from './receipt'

/**
 * Prints a bill on the receipt printer or with the company's print tool, depending on the settings of this phone.
 * `createRecord` returns the data for it: flat for the receipt printer (`mobile`), in lists for the print tool. Returns
 * whether the bill was sent; errors are shown here, even if the page was closed.
 */
export async function printBill(
  form: Pick<Form, 'load'>,
  billtype: number,
  createRecord: (mobile: boolean) => PrintRecord,
  task = TASK_PRINT_DIRECT,
): Promise<boolean> {
  if (getPrintMode() === PRINT_MODE_BLUE)
    return templatePrint(`mobile_print_${billtype}`, createRecord(true))

  try {
    await form.load(() => runTool(task, billtype, createRecord(false)), PLEASE_WAIT)
    return true
  } catch (error) {
    void showError(messageOf(error as Error))
    return false
  }
}
