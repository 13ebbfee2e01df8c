import { S2I } from '@/core/comDriver'
import { BILL_STATE_OVER, BILL_STATE_SENDED, BILL_STATE_STOCKED } from '@/core/constants'
import { PLEASE_WAIT } from '@/framework'
import { plqCenterOutOver, plqCenterOutSend } from '@/server'
import type { BaseBill } from './BaseBill'
import type { Delivery } from './orderProgress'
import { changeStateOnce } from './saveOnce'

type Step = [billstate: number, send: (billid: number) => Promise<unknown>]

const steps: Record<number, Step | undefined> = {
  [BILL_STATE_STOCKED]: [BILL_STATE_SENDED, plqCenterOutSend],
  [BILL_STATE_SENDED]: [BILL_STATE_OVER, plqCenterOutOver],
}

/**
 * After a confirmation, marks a packed delivery as sent, or a sent one as received. Returns whether that was done. The
 * caller reloads the order in any case.
 */
export async function btnOutClick(order: BaseBill, { id, billstate, actionname }: Delivery) {
  const { form } = order
  const step = steps[S2I(billstate)]
  if (!step || !(await form.showAsk(`是否确认${actionname}?`))) return false
  const { outcome } = await form.load(() => changeStateOnce(order, id, ...step), PLEASE_WAIT)
  return outcome === 'done'
}
