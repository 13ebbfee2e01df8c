import { EVENT_BILL_CHANGE, EVENT_REFRESH_HOME_REPORT } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { EARLIER_VERSION_SAVED, type Outcome } from '@/framework'
import type { BillForm } from './BaseBill'

type ClosingForm = Pick<BillForm, 'showTip' | 'trueClose' | 'lookups'>

/** How long a success message is shown before the page closes (seconds). */
const SUCCESS_SECONDS = 0.5
/** How long `EARLIER_VERSION_SAVED` is shown (seconds). This message is long and takes more time to read. */
const EARLIER_VERSION_SECONDS = 3

/** Makes the figures on the main page reload. Call this after a command that changes stock or money. */
export function refreshOtherPages() {
  for (const event of [EVENT_REFRESH_HOME_REPORT, EVENT_BILL_CHANGE]) void lxapp.event.run(event)
}

/**
 * Makes the page behind this one reload when this page closes. Call this before sending a command: the server may carry
 * out the command although no response arrives.
 */
export function reloadOpenerOnClose(form: Pick<BillForm, 'result'>) {
  form.result = { success: true }
}

/**
 * Returns the result of a command that changes stock or money. If no response arrives, other pages reload, because the
 * server may have carried out the command.
 */
export const refreshIfUnconfirmed = <Result>(request: Promise<Result>) =>
  request.catch((error: unknown) => {
    if (error instanceof NoAnswer) refreshOtherPages()
    throw error
  })

/**
 * Shows a success message, then closes the page. If goods were scanned too late to be saved, a second message names
 * them. Callers must await the promise, so that no other command can run before the page is closed.
 */
export const closeWithSuccess = (form: ClosingForm, message: string, seconds = SUCCESS_SECONDS) =>
  new Promise<void>((resolve) => {
    refreshOtherPages()
    form.showTip(message, seconds, () => {
      form.trueClose({ success: true })
      showGoodsScannedTooLate(form)
      resolve()
    })
  })

function showGoodsScannedTooLate(form: ClosingForm) {
  const names = form.lookups.failed.map(({ name }) => name)
  if (names.length) form.showTip(`保存时扫描，没有加入：${names.join('、')}`)
}

/**
 * Closes the page after a command. If the command was carried out ('done'), shows `message`. If only an earlier attempt
 * was saved, without the latest changes ('late'), a message says so. If the outcome is 'unsure', shows no message.
 */
export async function closeWithOutcome(
  form: ClosingForm,
  outcome: Outcome<unknown>['outcome'],
  message = '',
  seconds?: number,
) {
  if (outcome === 'done') await closeWithSuccess(form, message, seconds)
  else if (outcome === 'late')
    await closeWithSuccess(form, EARLIER_VERSION_SAVED, EARLIER_VERSION_SECONDS)
  else {
    refreshOtherPages()
    form.trueClose({ success: true })
  }
}
