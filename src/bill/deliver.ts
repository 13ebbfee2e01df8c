import { S2I } from '@/core/comDriver'
import { BILL_STATE_SENDED, BILL_STATE_STOCKED } from '@/core/constants'
import { PLEASE_WAIT } from '@/framework'
import { plqCenterOutOver, plqCenterOutSend } from '@/server'
import type { BaseBill } from './BaseBill'
import type { Delivery } from './course'

const steps: Record<number, ((billid: number) => Promise<unknown>) | undefined> = {
  [BILL_STATE_STOCKED]: plqCenterOutSend,
  [BILL_STATE_SENDED]: plqCenterOutOver,
}

/**
 * Asks, then sends a delivery that lies packed, or marks one that is on its way as received. Answers
 * whether that was done. Who calls it loads the order anew, also after a failure: the answer may have been
 * lost, and the server takes no step twice.
 */
export async function btnOutClick({ form }: BaseBill, { id, billstate, actionname }: Delivery) {
  const step = steps[S2I(billstate)]
  if (!step || !(await form.showAsk(`是否确认${actionname}?`))) return false
  await form.load(() => step(id), PLEASE_WAIT)
  return true
}
