import { S2I } from '@/core/comDriver'
import {
  PREFER_COUPON_TYPE_STATE_ACTIVE,
  PREFER_COUPON_TYPE_STATE_EXPIRE,
  PREFER_COUPON_TYPE_STATE_STOP,
} from '@/core/constants'
import type { PreferCouponType } from '@/server/contract'

const unavailableTexts: Record<number, string | undefined> = {
  [PREFER_COUPON_TYPE_STATE_STOP]: '已停止',
  [PREFER_COUPON_TYPE_STATE_EXPIRE]: '已过期',
}

/**
 * The text that covers a coupon if it cannot be claimed any more. Some states have no text, so it can be empty. If the
 * coupon can still be claimed, the result is `undefined`.
 */
export function unavailableText({ state, getover }: Pick<PreferCouponType, 'state' | 'getover'>) {
  if (getover) return '已领取'
  if (S2I(state) === PREFER_COUPON_TYPE_STATE_ACTIVE) return undefined
  return unavailableTexts[state] ?? ''
}

const MULTI_CLASS = 'lx-coupon__item--multi'

/** The CSS classes of a strip with one, two or three coupons. */
const stripClasses = [
  [],
  [MULTI_CLASS, 'lx-coupon__item--two'],
  [MULTI_CLASS, 'lx-coupon__item--three'],
]

/**
 * Calculates the layout of coupons side by side: the `width` of each coupon, and the CSS classes (`track`) and width of
 * the strip that contains them. Up to three coupons share the width of the screen, less their margins. If there are
 * more, they get a fixed width, and the strip is wider than the screen and can be scrolled.
 */
export function calcCouponLayout(count: number, screenWidth: number) {
  if (count <= stripClasses.length) {
    const margins = 20 + 30 * count
    return { track: stripClasses[count - 1], width: (screenWidth - margins) / count + 1 }
  }
  const width = 117
  const padding = 18
  const gap = 10
  const trackWidth = (width + padding + gap) * count + 30
  const trackPercent = Math.trunc((trackWidth * 100) / screenWidth)
  return { track: [MULTI_CLASS], trackWidth: `${trackPercent}%`, width }
}
