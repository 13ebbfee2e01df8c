import { getPrintMode } from '@/actions'
import { showError } from '@/core/appDriver'
import { PRINT_MODE_BLUE, TASK_PRINT_DIRECT } from '@/core/constants'
import { messageOf } from '@/core/http'
import { PLEASE_WAIT, type Form } from '@/framework'
import { runTool } from '@/server'
import { templatePrint } from './posPrinter'
import type { PrintRecord } from './receipt'

/**
 * Prints a bill where this phone prints for the company. `recordFor` is asked at once for the bill's print
 * record: the flat one of the receipt printer (`mobile`) or that of the print tool. Answers whether the
 * bill went out; why it did not has been told by then, also when its page has been left.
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
