import { S2I } from '@/core/comDriver'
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
  const claims = !!(receivemode & BY_CUSTOMER) && S2I(getcount) < maxget
  return { caption: claims ? '立即领取' : '进行中', claims }
}

const covers: Record<number, string | undefined> = {
  [PREFER_COUPON_TYPE_STATE_STOP]: '已停止',
  [PREFER_COUPON_TYPE_STATE_EXPIRE]: '已过期',
}

/** What covers a coupon that cannot be claimed any more; nothing while it can. */
export function coverOf({ state, getover }: Pick<PreferCouponType, 'state' | 'getover'>) {
  if (getover) return '已领取'
  return S2I(state) === PREFER_COUPON_TYPE_STATE_ACTIVE ? undefined : (covers[state] ?? '')
}

const MULTI = 'lx-coupon__item--multi'

/**
 * How coupons lie side by side on a screen of this width: the classes and the width of the track that holds them,
 * and the width of each one's background. Four and more are scrolled.
 */
export function layOut(count: number, screen: number) {
  if (count < 2) return { track: [], width: screen - 50 + 1 }
  if (count === 2) return { track: [MULTI, 'lx-coupon__item--two'], width: (screen - 80) / 2 + 1 }
  if (count === 3)
    return { track: [MULTI, 'lx-coupon__item--three'], width: (screen - 110) / 3 + 1 }
  const share = Math.trunc((((135 + 10) * count + 30) * 100) / screen)
  return { track: [MULTI], trackWidth: `${share}%`, width: 117 }
}
