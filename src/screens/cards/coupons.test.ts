/*
 * Checks which coupons can be claimed, the text over the others, and how wide coupons and their
 * row become.
 */
import { expect, test } from 'vitest'
import { canBeClaimed, unavailableText, calcCouponLayout } from './coupons'

test.each([
  [0, 0, true, undefined],
  [0, 1, false, '已领取'],
  [1, 0, false, '已停止'],
  [2, 0, false, '已过期'],
  [3, 0, false, undefined],
])('coupon state %s, getover %s: claimable %s, text %s', (state, getover, claimable, text) => {
  expect(canBeClaimed({ state, getover })).toBe(claimable)
  expect(unavailableText({ state, getover })).toBe(text)
})

// Three coupons share 375 - 30 - 20 = 325 px, so each gets 108.33 - 18 - 1 = 89.33. Four need (117
// + 18 + 10) * 4 + 30 = 610 px, which is 162.67 % of the screen, truncated to 162.
test.each([
  [1, 326, undefined],
  [2, 148.5, undefined],
  [3, 89.33, undefined],
  [4, 117, '162%'],
  [9, 117, '356%'],
])('%s coupons on a phone are %s px wide, in a row of %s', (count, width, rowWidth) => {
  const layout = calcCouponLayout(count, 375)
  expect(layout.width).toBeCloseTo(width)
  expect(layout.rowWidth).toBe(rowWidth)
})
