/*
 * Checks the customer's next step and whether a payment is due, side by side for the same bill, as
 * both depend on type, state and payment state.
 */
import { expect, test } from 'vitest'
import { isPaymentDue, getAvailableAction } from './billActions'

/**
 * `ORDER` has to equal `PLQ_ORDER_BILLTYPE`; any other type is treated as a return.
 */
const [ORDER, RETURN] = [10001, 10002]

// A draft can be cancelled only while nothing is paid: payment state 2 leaves no step, though a
// payment is still due.
test.each([
  ['an unpaid order waiting for approval', ORDER, 2, 1, 'cancel', true],
  ['an order whose pay state of 0 the server omits', ORDER, 2, undefined, 'cancel', true],
  ['a partly paid order waiting for approval', ORDER, 2, 2, undefined, true],
  ['an approved order', ORDER, 4, 3, undefined, false],
  ['a finished order', ORDER, 1002, 3, 'requestReturn', false],
  ['an unpaid order that staff have closed', ORDER, 1003, 1, 'requestReturn', true],
  ['a cancelled, unpaid order', ORDER, 1001, 1, undefined, false],
  ['a return waiting for approval', RETURN, 2, 1, 'cancel', false],
  ['an approved return', RETURN, 4, 1, 'sendReturn', false],
  ['a return that was sent', RETURN, 5, 1, undefined, false],
  ['a finished return', RETURN, 1002, 1, undefined, false],
])('next step, and whether a payment is due: %s', (_, billtype, billstate, paystate, next, due) => {
  const bill = { billtype, billstate, paystate }
  expect([getAvailableAction(bill), isPaymentDue(bill)]).toEqual([next, due])
})
