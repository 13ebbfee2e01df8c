import { EVENT_BILL_CHANGE, EVENT_REFRESH_HOME_REPORT } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { EARLIER_VERSION_SAVED, type Outcome } from '@/framework'
import type { BillForm } from './BaseBill'

type ClosingForm = Pick<BillForm, 'showTip' | 'trueClose' | 'lookups'>

/** How long a success message is shown before the page closes (seconds). */
const SUCCESS_SECONDS = 0.5
/** How long the message `EARLIER_VERSION_SAVED` is shown. It is longer, so the user needs more time to read it. */
const EARLIER_VERSION_SECONDS = 3

/** Makes the home page and the lists of bills reload, after a change of goods or money. */
export function announceBillChange() {
  for (const event of [EVENT_REFRESH_HOME_REPORT, EVENT_BILL_CHANGE]) void lxapp.event.run(event)
}

/**
 * Waits for a command that changes goods or money. If it gets no response, it may still have been carried out. So other
 * pages reload then, too.
 */
export const refreshIfUnconfirmed = <Result>(request: Promise<Result>) =>
  request.catch((error: unknown) => {
    if (error instanceof NoAnswer) announceBillChange()
    throw error
  })

/**
 * Shows a success message, then closes the page. If goods were scanned too late to be saved, a second message names
 * them. The promise resolves when the page has closed. Until then, no other command may run.
 */
export const closeWithSuccess = (form: ClosingForm, message: string, seconds = SUCCESS_SECONDS) =>
  new Promise<void>((resolve) => {
    announceBillChange()
    form.showTip(message, seconds, () => {
      form.trueClose({ success: true })
      showUnsavedGoods(form)
      resolve()
    })
  })

function showUnsavedGoods(form: ClosingForm) {
  const names = form.lookups.failed.map(({ name }) => name)
  if (names.length) form.showTip(`保存时扫描，没有加入：${names.join('、')}`)
}

/**
 * Closes the page after a command, with a message about its outcome. For 'done', this is `message`. For 'late', it says
 * that an earlier attempt was saved, without the latest changes. For 'unsure', there is none.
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
    announceBillChange()
    form.trueClose({ success: true })
  }
}
