/*
 * Checks which settled rows change their sign, by the type of the payment or receipt, the type of
 * the settled bill and the freight flag.
 */
import { expect, test } from 'vitest'
import { initSettle } from './settle'

test.each([
  ['a payment for a purchase return', 15003, { settle_billtype: 15002 }, -1],
  [
    'a payment for the freight of a purchase return',
    15003,
    { settle_billtype: 15002, express: 1 },
    1,
  ],
  ['a payment for a purchase', 15003, { settle_billtype: 15001 }, 1],
  ['a receipt for a sale', 15006, { settle_billtype: 15004 }, 1],
  ['a receipt for a sale return', 15006, { settle_billtype: 15005 }, -1],
  ['a receipt for freight', 15006, { settle_billtype: 15004, express: 1 }, -1],
  ['any other kind of bill', 15004, { settle_billtype: 15005 }, 1],
])('%s', (_, billtype, row, sign) => {
  const settle = [{ ...row, sumto: 5, billsumto: 0 }]
  expect(initSettle(billtype, settle)).toEqual([{ ...row, sumto: 5 * sign, billsumto: 0 }])
  // Loading and saving use the same function, so applying it twice must restore the row: 5 becomes
  // -5, then 5 again.
  expect(initSettle(billtype, initSettle(billtype, settle))).toEqual(settle)
})
