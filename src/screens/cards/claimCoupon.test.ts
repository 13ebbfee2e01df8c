/*
 * Checks how a claim without a response is judged. `claimCoupon` hands a command to `sendOnce`,
 * and the test calls the command's `find`, which looks the coupon type up again and compares its
 * count with the remembered 1.
 */
import { expect, test, vi } from 'vitest'
import { rememberChangeCount, type Command } from '@/framework'
import { plqGetPreferTypeList } from '@/server'
import type { PreferCouponType } from '@/server/contract'
import { claimCoupon } from './claimCoupon'

vi.mock('@/server', () => ({ plqGetPreferTypeList: vi.fn(), webGetPreferCoupon: vi.fn() }))

const couponType = (id: number, getcount: number, state = 0) =>
  ({ id, getcount, state }) as PreferCouponType

test.each<[what: string, now: PreferCouponType, isClaimed: boolean]>([
  ['the customer has one more', couponType(7, 2), true],
  ['it was the last one of its type', couponType(7, 2, 3), true],
  ['the customer has as many as before', couponType(7, 1), false],
  ['only another type was claimed', couponType(8, 2), false],
])('whether a coupon was claimed although no response arrived: %s', async (_, now, isClaimed) => {
  // Answers for each state separately, so the type with state 3 is found only if that state is
  // requested too.
  vi.mocked(plqGetPreferTypeList).mockImplementation(async (state) => ({
    detail: [now].filter((entry) => entry.state === state),
  }))
  const sendOnce = vi.fn<(command: Command<unknown>) => Promise<never>>()
  // This promise never settles, so `claimCoupon` must not be awaited.
  sendOnce.mockReturnValue(new Promise(() => {}))
  void claimCoupon({ sendOnce }, rememberChangeCount()(couponType(7, 1)))
  expect(!!(await sendOnce.mock.calls[0][0].find!())).toBe(isClaimed)
})
