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
  /** The server may leave out the payment state if it is 0. */
  paystate?: number
}

/** What the customer can do with an order or a return in its current state. */
export function getAvailableAction({ billtype, billstate, paystate = 0 }: BillStatus) {
  const isDraft = billstate <= BILL_STATE_DRAFT
  const isUnpaid = paystate <= PAY_STATE_NO_PAY
  if (isDraft && isUnpaid) return 'cancel'

  const isOrder = billtype === PLQ_ORDER_BILLTYPE
  const isCompleted = [BILL_STATE_OVER, BILL_STATE_FORCEOVER].includes(billstate)
  if (isOrder && isCompleted) return 'requestReturn'

  const isApprovedReturn = !isOrder && billstate === BILL_STATE_CHECKED
  if (isApprovedReturn) return 'sendReturn'
}

/** Whether a bill has reached or passed a state. False for a cancelled bill, although its state has a higher number. */
export const hasReachedState = ({ billstate }: Pick<BillStatus, 'billstate'>, state: number) =>
  billstate >= state && billstate !== BILL_STATE_CANCEL

/** Whether the customer still has to pay for an order. Nothing has to be paid for returns and cancelled orders. */
export const isPaymentDue = ({ billtype, billstate, paystate = 0 }: BillStatus) =>
  billtype === PLQ_ORDER_BILLTYPE &&
  billstate !== BILL_STATE_CANCEL &&
  paystate <= PAY_STATE_PART_PAY
