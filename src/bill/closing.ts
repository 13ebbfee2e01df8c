import { EVENT_BILL_CHANGE, EVENT_REFRESH_HOME_REPORT } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { SENT_BEFORE, type Outcome } from '@/framework'
import type { BillForm } from './BaseBill'

type ClosingForm = Pick<BillForm, 'showTip' | 'trueClose' | 'arrivals'>

/** How long the operator sees that something was done. */
const SAVED = 0.5

/** Goods or money have moved: the boards and tabs of the first page load their figures anew. */
export function figuresChanged() {
  for (const event of [EVENT_REFRESH_HOME_REPORT, EVENT_BILL_CHANGE]) void lxapp.event.run(event)
}

/** Waits for a command that moves goods or money. Without an answer they may have moved all the same. */
export const moved = <Answer>(answer: Promise<Answer>) =>
  answer.catch((error: unknown) => {
    if (error instanceof NoAnswer) figuresChanged()
    throw error
  })

/**
 * Tells a success and closes the page, then what was scanned too late for it. Settles when it has closed: until
 * then no further command may run.
 */
export const closeDone = (form: ClosingForm, message: string, seconds = SAVED) =>
  new Promise<void>((resolve) => {
    figuresChanged()
    form.showTip(message, seconds, () => {
      form.trueClose({ success: true })
      const late = form.arrivals.missed.map(({ name }) => name)
      if (late.length) form.showTip(`保存时扫描，没有加入：${late.join('、')}`)
      resolve()
    })
  })

/** Closes the page of a command that may have been carried out by an earlier try, and tells what is certain. */
export async function closeAfter(
  form: ClosingForm,
  outcome: Outcome<unknown>['outcome'],
  message = '',
  seconds?: number,
) {
  if (outcome === 'done') await closeDone(form, message, seconds)
  else if (outcome === 'late') await closeDone(form, SENT_BEFORE, 3)
  else {
    figuresChanged()
    form.trueClose({ success: true })
  }
}
