import { S2I } from '@/core/comDriver'
import { BILL_STATE_OVER, BILL_STATE_SENDED, BILL_STATE_STOCKED } from '@/core/constants'
import { PLEASE_WAIT } from '@/framework'
import { plqCenterOutOver, plqCenterOutSend } from '@/server'
import type { BaseBill } from './BaseBill'
import type { Delivery } from './orderProgress'
import { changeStateOnce } from './saveOnce'

type Step = [billstate: number, send: (billid: number) => Promise<unknown>]

/** The next step of a delivery, by its present state. */
const nextSteps: Record<number, Step | undefined> = {
  [BILL_STATE_STOCKED]: [BILL_STATE_SENDED, plqCenterOutSend],
  [BILL_STATE_SENDED]: [BILL_STATE_OVER, plqCenterOutOver],
}

/**
 * Asks the user to confirm, then marks a packed delivery as sent, or a sent one as received. Returns whether that was
 * done. The caller reloads the order in any case.
 */
export async function btnOutClick(order: BaseBill, { id, billstate, actionname }: Delivery) {
  const { form } = order
  const step = nextSteps[S2I(billstate)]
  if (!step || !(await form.showAsk(`是否确认${actionname}?`))) return false
  const [nextState, send] = step
  const changeState = () => changeStateOnce(order, id, nextState, send)
  const { outcome } = await form.load(changeState, PLEASE_WAIT)
  return outcome === 'done'
}
