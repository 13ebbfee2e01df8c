import { S2I } from '@/core/comDriver'
import { BILL_STATE_OVER, BILL_STATE_SENDED, BILL_STATE_STOCKED } from '@/core/constants'
import { PLEASE_WAIT } from '@/framework'
import { plqCenterOutOver, plqCenterOutSend } from '@/server'
import type { BaseBill } from './BaseBill'
import type { Delivery } from './orderProgress'
import { changeStateOnce } from './saveOnce'

interface Step {
  nextState: number
  request: (billid: number) => Promise<unknown>
}

/** For each state of a delivery, the next step: a packed delivery is sent, and a sent one is received. */
const nextSteps: Record<number, Step | undefined> = {
  [BILL_STATE_STOCKED]: { nextState: BILL_STATE_SENDED, request: plqCenterOutSend },
  [BILL_STATE_SENDED]: { nextState: BILL_STATE_OVER, request: plqCenterOutOver },
}

/**
 * Asks the user to confirm, then marks a packed delivery as sent, or a sent one as received. Returns whether this was
 * done.
 */
export async function btnOutClick(order: BaseBill, { id, billstate, actionname }: Delivery) {
  const { form } = order
  const step = nextSteps[S2I(billstate)]
  if (!step) return false
  const isConfirmed = await form.showAsk(`是否确认${actionname}?`)
  if (!isConfirmed) return false
  const carryOutStep = () => changeStateOnce(order, id, step.nextState, step.request)
  const { outcome } = await form.load(carryOutStep, PLEASE_WAIT)
  return outcome === 'done'
}
