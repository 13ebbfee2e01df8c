import {
  BILL_STATE_CANCEL,
  BILL_STATE_CHECKED,
  BILL_STATE_DRAFT,
  BILL_STATE_FORCEOVER,
  BILL_STATE_OVER,
  PAY_STATE_NO_PAY,
  PAY_STATE_PART_PAY,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'

interface BillStatus {
  billtype: number
  billstate: number
  /** A server may leave out a 0. */
  paystate?: number
}

/** What a customer can do next with an order or a return, beside leaving a message. */
export function nextStep({ billtype, billstate, paystate = 0 }: BillStatus) {
  if (billstate <= BILL_STATE_DRAFT && paystate <= PAY_STATE_NO_PAY) return 'cancel'
  if (billtype !== PLQ_ORDER_BILLTYPE) return billstate === BILL_STATE_CHECKED ? 'send' : undefined
  return [BILL_STATE_OVER, BILL_STATE_FORCEOVER].includes(billstate) ? 'back' : undefined
}

/** Whether goods on their way have come as far as a state; those that were withdrawn have not. */
export const hasReachedState = ({ billstate }: Pick<BillStatus, 'billstate'>, state: number) =>
  billstate >= state && billstate !== BILL_STATE_CANCEL

/** Whether something of it is still to be paid. */
export const isPaymentDue = ({ billtype, billstate, paystate = 0 }: BillStatus) =>
  billtype === PLQ_ORDER_BILLTYPE &&
  billstate !== BILL_STATE_CANCEL &&
  paystate <= PAY_STATE_PART_PAY
