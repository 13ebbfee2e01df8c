import { expect, test } from 'vitest'
import { isPaymentDue, nextStep } from './billActions'

const [ORDER, RETURN] = [10001, 10002]

test.each([
  ['an order that waits, unpaid', ORDER, 2, 1, 'cancel', true],
  ['one whose server leaves out a 0', ORDER, 2, undefined, 'cancel', true],
  ['one that is paid in part', ORDER, 2, 2, undefined, true],
  ['one that is approved', ORDER, 4, 3, undefined, false],
  ['one that is finished', ORDER, 1002, 3, 'back', false],
  ['one that was ended by hand, unpaid', ORDER, 1003, 1, 'back', true],
  ['one that was cancelled, unpaid', ORDER, 1001, 1, undefined, false],
  ['a return that waits', RETURN, 2, 1, 'cancel', false],
  ['one that is approved', RETURN, 4, 1, 'send', false],
  ['one that is on its way', RETURN, 5, 1, undefined, false],
  ['one that is finished', RETURN, 1002, 1, undefined, false],
])('%s', (_, billtype, billstate, paystate, next, due) => {
  const bill = { billtype, billstate, paystate }
  expect([nextStep(bill), isPaymentDue(bill)]).toEqual([next, due])
})
