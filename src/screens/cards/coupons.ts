import {
  PREFER_COUPON_TYPE_STATE_ACTIVE,
  PREFER_COUPON_TYPE_STATE_EXPIRE,
  PREFER_COUPON_TYPE_STATE_GONE,
  PREFER_COUPON_TYPE_STATE_STOP,
} from '@/core/constants'
import type { PreferCouponType } from '@/server/contract'

/** The bit of `receivemode` for coupons that customers claim themselves. */
const BY_CUSTOMER = 2

const ended: Record<number, string | undefined> = {
  [PREFER_COUPON_TYPE_STATE_STOP]: '停用',
  [PREFER_COUPON_TYPE_STATE_EXPIRE]: '已结束',
  [PREFER_COUPON_TYPE_STATE_GONE]: '已领光',
}

/** How a kind of coupon stands for who looks at it, and whether they can claim one. */
export function offerOf({ state, receivemode, getcount, maxget }: PreferCouponType) {
  const over = ended[state]
  if (over) return { caption: over, over: true }
  const claims = !!(receivemode & BY_CUSTOMER) && getcount < maxget
  return { caption: claims ? '立即领取' : '进行中', claims }
}

const covers: Record<number, string | undefined> = {
  [PREFER_COUPON_TYPE_STATE_STOP]: '已停止',
  [PREFER_COUPON_TYPE_STATE_EXPIRE]: '已过期',
}

/** What covers a coupon that cannot be claimed any more; nothing while it can. */
export const coverOf = ({ state, getover }: Pick<PreferCouponType, 'state' | 'getover'>) =>
  getover ? '已领取' : state === PREFER_COUPON_TYPE_STATE_ACTIVE ? undefined : (covers[state] ?? '')
