import { S2I } from '@/core/comDriver'
import {
  PREFER_COUPON_TYPE_STATE_EXPIRE,
  PREFER_COUPON_TYPE_STATE_GONE,
  PREFER_COUPON_TYPE_STATE_STOP,
} from '@/core/constants'
import type { PreferCouponType } from '@/server/contract'

/** The bit of `receivemode` that lets customers claim a coupon themselves. */
const CLAIMED_BY_CUSTOMER = 2

const endedCaptions: Record<number, string | undefined> = {
  [PREFER_COUPON_TYPE_STATE_STOP]: '停用',
  [PREFER_COUPON_TYPE_STATE_EXPIRE]: '已结束',
  [PREFER_COUPON_TYPE_STATE_GONE]: '已领光',
}

/**
 * How a coupon type is shown in the coupon center: its caption, whether it is no longer offered (`over`), and whether
 * the customer can claim a coupon of this type.
 */
export function getClaimState({ state, receivemode, getcount, maxget }: PreferCouponType) {
  const endedCaption = endedCaptions[state]
  if (endedCaption) return { caption: endedCaption, over: true }
  const isClaimedByCustomer = (receivemode & CLAIMED_BY_CUSTOMER) !== 0
  const canClaim = isClaimedByCustomer && S2I(getcount) < maxget
  return { caption: canClaim ? '立即领取' : '进行中', canClaim }
}
