import { expect, test, vi } from 'vitest'
import { rememberRequestTime, type Command } from '@/framework'
import { plqGetPreferTypeList } from '@/server'
import type { PreferCouponType } from '@/server/contract'
import { claimCoupon } from './claimCoupon'

vi.mock('@/server', () => ({ plqGetPreferTypeList: vi.fn(), webGetPreferCoupon: vi.fn() }))

const couponType = (id: number, getcount: number, state = 0) =>
  ({ id, getcount, state }) as PreferCouponType

test.each<[what: string, now: PreferCouponType, isClaimed: boolean]>([
  ['is held once more', couponType(7, 2), true],
  ['was the last of its kind', couponType(7, 2, 3), true],
  ['is held as often as before', couponType(7, 1), false],
  ['is another one', couponType(8, 2), false],
])('a coupon whose answer was lost: it %s', async (_, now, isClaimed) => {
  vi.mocked(plqGetPreferTypeList).mockImplementation(async (state) => ({
    detail: [now].filter((entry) => entry.state === state),
  }))
  const sendOnce = vi.fn<(command: Command<unknown>) => Promise<never>>()
  sendOnce.mockReturnValue(new Promise(() => {}))
  void claimCoupon({ sendOnce }, rememberRequestTime()(couponType(7, 1)))
  expect(!!(await sendOnce.mock.calls[0][0].find!())).toBe(isClaimed)
})
