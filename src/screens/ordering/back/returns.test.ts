/*
 * Checks the rules for returning goods of an order: which lines are offered, how much of each can
 * go back, what the ticked lines add up to, and whether a request has reached the server. The
 * functions under test work on plain records, so `line` builds the input and nothing is mocked.
 */
import { expect, test } from 'vitest'
import type { CustomerBill } from '@/server/contract'
import {
  createReturnRequestRows,
  validateReturn,
  createReturnLines,
  calcReturnTotals,
  wasReturnRequested,
  limitToReturnable,
} from './returns'

/**
 * `quantity` is one higher than the delivered `toquantity`, so a calculation that wrongly starts
 * from the ordered quantity gives a different result.
 */
const line = (id: number, quantity: number, back = 0, backing = 0, price = 10) =>
  ({
    id,
    quantity: quantity + 1,
    toquantity: quantity,
    price,
    backquantity: back,
    backingquantity: backing,
  }) as CustomerBill['detail'][number]

const withoutDeliveredQuantity = { quantity: 6 } as CustomerBill['detail'][number]

// In the first case, 5 - 2 - 1 leaves 2, which caps the 7. In the last, 2.5 - 2 leaves 0.5: the
// cap must come after the minimum of one piece, or 1 would be returned. `2.3 - 1` is
// 1.2999999999999998 before rounding.
test.each([
  ['5 delivered, 2 returned, 1 requested: 7 is reduced to 2', line(1, 5, 2, 1), 7, 2],
  ['0 becomes one piece', line(1, 5), 0, 1],
  ['fractions are kept', line(1, 5), 2.5, 2.5],
  ['rounding errors are removed', line(1, 2.3), 2.3 - 1, 1.3],
  ['without a delivered quantity, all 6 count as delivered', withoutDeliveredQuantity, 7, 6],
  ['less than one piece can be returned', line(1, 2.5, 2), 1, 0.5],
])('limits the quantity to return: %s', (_, of, typed, quantity) => {
  expect(limitToReturnable(of, typed)).toBe(quantity)
})

test('completely returned lines are not offered, and only ticked lines count', () => {
  const lines = createReturnLines([
    line(1, 3, 3),
    line(2, 3, 0, 0, 9.99),
    line(3, 1, 0, 0, 0.5),
    line(4, 1),
  ])
  expect(lines.map(({ id }) => id)).toEqual([2, 3, 4])
  lines[0].selectBack = lines[1].selectBack = true
  lines[0].selectQuantity = 2
  expect(calcReturnTotals(lines)).toEqual({ kindCount: 2, quantity: 3, sumto: 20.48 })
  expect(createReturnRequestRows(lines)).toEqual([
    { order_detail_id: 2, quantity: 2 },
    { order_detail_id: 3, quantity: 1 },
  ])
})

test.each([
  [false, '瓶子破损', '请选择明细！'],
  [true, '破损了', '备注不能少于4个字符！'],
  [true, '瓶子破损', undefined],
])('the input error with ticked lines: %s, and the reason "%s"', (selectBack, memo, message) => {
  expect(validateReturn([{ ...line(1, 1), selectBack, selectQuantity: 1 }], memo)).toBe(message)
})

const requestedRows = [{ order_detail_id: 2, quantity: 1 }]
test.each([
  ['it is waiting for approval', [line(1, 3), line(2, 5, 1, 2)], true],
  ['it was already approved', [line(1, 3), line(2, 5, 2, 1)], true],
  ['nothing has changed', [line(1, 3), line(2, 5, 1, 1)], false],
  ['only another line has changed', [line(1, 3, 0, 1), line(2, 5, 1, 1)], false],
  ['more than one piece was requested', [line(1, 3), line(2, 5, 1, 3)], 'unsure'],
])('whether a return of one piece was created: %s', (_, now, wasMade) => {
  expect(wasReturnRequested(requestedRows, [line(1, 3), line(2, 5, 1, 1)], now)).toBe(wasMade)
})
