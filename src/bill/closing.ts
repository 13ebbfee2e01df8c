import { EVENT_BILL_CHANGE, EVENT_REFRESH_HOME_REPORT } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { EARLIER_VERSION_SAVED, type Outcome } from '@/framework'
import type { BillForm } from './BaseBill'

type ClosingForm = Pick<BillForm, 'showTip' | 'trueClose' | 'arrivals'>

/** How long the operator sees that something was done. */
const SUCCESS_SECONDS = 0.5

/** Goods or money have moved: the boards and tabs of the first page load their figures anew. */
export function refreshFigures() {
  for (const event of [EVENT_REFRESH_HOME_REPORT, EVENT_BILL_CHANGE]) void lxapp.event.run(event)
}

/** Waits for a command that moves goods or money. Without an answer they may have moved all the same. */
export const refreshIfUnconfirmed = <Result>(request: Promise<Result>) =>
  request.catch((error: unknown) => {
    if (error instanceof NoAnswer) refreshFigures()
    throw error
  })

/**
 * Tells a success and closes the page, then what was scanned too late for it. Settles when it has closed: until
 * then no further command may run.
 */
export const closeWithSuccess = (form: ClosingForm, message: string, seconds = SUCCESS_SECONDS) =>
  new Promise<void>((resolve) => {
    refreshFigures()
    form.showTip(message, seconds, () => {
      form.trueClose({ success: true })
      const missedNames = form.arrivals.failed.map(({ name }) => name)
      if (missedNames.length) form.showTip(`保存时扫描，没有加入：${missedNames.join('、')}`)
      resolve()
    })
  })

/** Closes the page of a command that may have been carried out by an earlier try, and tells what is certain. */
export async function closeWithOutcome(
  form: ClosingForm,
  outcome: Outcome<unknown>['outcome'],
  message = '',
  seconds?: number,
) {
  if (outcome === 'done') await closeWithSuccess(form, message, seconds)
  else if (outcome === 'late') await closeWithSuccess(form, EARLIER_VERSION_SAVED, 3)
  else {
    refreshFigures()
    form.trueClose({ success: true })
  }
}
