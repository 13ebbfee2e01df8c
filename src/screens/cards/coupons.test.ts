import { expect, test } from 'vitest'
import type { PreferCouponType } from '@/server/contract'
import { unavailableText, calcCouponLayout, getClaimState } from './coupons'

test.each([
  ['not claimed yet', 0, 3, 0, 1, '立即领取', true],
  ['whose claim count of 0 the server omits', 0, 3, undefined, 1, '立即领取', true],
  ['claimed as often as allowed', 0, 3, 1, 1, '进行中', false],
  ['that only the shop gives out', 0, 1, 0, 1, '进行中', false],
  ['that nobody may claim', 0, 2, 0, 0, '进行中', false],
  ['all given out', 3, 2, 0, 1, '已领光', undefined],
  ['stopped', 1, 2, 0, 1, '停用', undefined],
  ['ended', 2, 2, 0, 1, '已结束', undefined],
])('caption of a coupon %s', (_, state, receivemode, getcount, maxget, caption, claims) => {
  const offer = getClaimState({ state, receivemode, getcount, maxget } as PreferCouponType)
  expect([offer.caption, offer.canClaim]).toEqual([caption, claims])
})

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
])('%s coupons on a phone are %s px wide, on a track of %s', (count, width, trackWidth) => {
  const layout = calcCouponLayout(count, 375)
  expect(layout.width).toBeCloseTo(width)
  expect(layout.trackWidth).toBe(trackWidth)
})
