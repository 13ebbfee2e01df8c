import { expect, test } from 'vitest'
import { unavailableText, calcCouponLayout } from './coupons'

test.each([
  [0, 0, undefined],
  [0, 1, '已领取'],
  [1, 0, '已停止'],
  [2, 0, '已过期'],
  [3, 0, ''],
])('a coupon in state %s, with getover %s, is covered by "%s"', (state, getover, cover) => {
  expect(unavailableText({ state, getover })).toBe(cover)
})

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
