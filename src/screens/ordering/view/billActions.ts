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
  /** Missing if 0: the server may omit zeros. */
  paystate?: number
}

/** The next step that the customer can take with an order or a return. */
export function nextStep({ billtype, billstate, paystate = 0 }: BillStatus) {
  if (billstate <= BILL_STATE_DRAFT && paystate <= PAY_STATE_NO_PAY) return 'cancel'
  const isOrder = billtype === PLQ_ORDER_BILLTYPE
  if (isOrder && [BILL_STATE_OVER, BILL_STATE_FORCEOVER].includes(billstate)) return 'back'
  if (!isOrder && billstate === BILL_STATE_CHECKED) return 'send'
}

/** Whether a bill has reached a state or passed it. Cancelled bills have not, although their state code is higher. */
export const hasReachedState = ({ billstate }: Pick<BillStatus, 'billstate'>, state: number) =>
  billstate >= state && billstate !== BILL_STATE_CANCEL

/** Whether an order is not fully paid. Returns and cancelled orders never are due. */
export const isPaymentDue = ({ billtype, billstate, paystate = 0 }: BillStatus) =>
  billtype === PLQ_ORDER_BILLTYPE &&
  billstate !== BILL_STATE_CANCEL &&
  paystate <= PAY_STATE_PART_PAY
