/*
 * Runs coupon types through `getClaimState`, one per row, and compares caption and claimability.
 */
import { expect, test } from 'vitest'
import type { PreferCouponType } from '@/server/contract'
import { getClaimState } from './claimState'

// Ended states return before `canClaim` is computed, so undefined is expected there, not false.
// Receive mode 3 contains bit 2, mode 1 does not. A limit of 0 fails because 0 < 0 is false.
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
