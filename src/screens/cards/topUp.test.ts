/*
 * Checks how value and price of a top-up follow from the chosen tier or the typed value, how a
 * range tier is described, and which input error is reported first.
 */
import { expect, test } from 'vitest'
import type { SaveTier } from '@/server/contract'
import type { PayMethod } from '../ordering/pay/payMethods'
import { validateTopUp, OTHER_VALUE, calcTopUp, describeRangeTier } from './topUp'

const tier = (
  id: number,
  savemode: number,
  givemode: number,
  beginsumto: number,
  endsumto: number,
  givesumto: number,
): SaveTier => ({ id, savemode, givemode, beginsumto, endsumto, givesumto })

/**
 * Tier 1 sells 100 for 95 %, tier 2 sells 200 for the fixed price 180, and tier 3 takes 98 % of a
 * typed value up to 500.
 */
const tiers = [tier(1, 1, 0, 100, 0, 95), tier(2, 1, 1, 200, 0, 180), tier(3, 0, 0, 0, 500, 98)]

// 300 lies within tier 3 and costs 300 * 0.98 = 294, while 600 matches no range and costs its full
// value. 19.9 * 0.98 = 19.502 becomes 19.5.
test.each([
  ['a fixed value, priced in percent', 1, 0, 100, 95],
  ['a fixed value with a fixed price', 2, 0, 200, 180],
  ['a typed value within a range', OTHER_VALUE, 300, 300, 294],
  ['a typed value outside all ranges', OTHER_VALUE, 600, 600, 600],
  ['nothing typed', OTHER_VALUE, 0, 0, 0],
  ['a price rounded to cents', OTHER_VALUE, 19.9, 19.9, 19.5],
])('value and price of a top-up: %s', (_, chosen, typed, value, price) => {
  expect(calcTopUp(tiers, chosen, typed)).toEqual({ value, price })
})

test('describes the price of a range of values', () => {
  expect(describeRangeTier(tiers[2])).toBe('0~500元以内 98%')
  expect(describeRangeTier({ ...tiers[2], givemode: 1 })).toBe('0~500元以内 98元')
})

test.each([
  [0, 0, true, '付款金额必须大于零！'],
  [10.005, 9.8, true, '充值金额最多两位小数！'],
  [10, 9.8, false, '请选择支付方式！'],
  [12.5, 12.25, true, undefined],
])(
  'the input error for value %s, price %s and a chosen payment method: %s',
  (value, price, hasMethod, message) => {
    // An empty object is enough as payment method, because the validation only tests whether there
    // is one.
    expect(validateTopUp({ value, price }, hasMethod ? ({} as PayMethod) : undefined)).toBe(message)
  },
)
