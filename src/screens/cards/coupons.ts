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

type CouponState = Pick<PreferCouponType, 'state' | 'getover'>

export const canBeClaimed = ({ state, getover }: CouponState) =>
  !getover && S2I(state) === PREFER_COUPON_TYPE_STATE_ACTIVE

/** The text over a coupon that can no longer be claimed. In some states there is none. */
export const unavailableText = ({ state, getover }: CouponState) =>
  getover ? '已领取' : unavailableTexts[state]

const MULTI_CLASS = 'lx-coupon__item--multi'

/** The CSS classes of a row with one, two or three coupons. */
const rowClasses = [
  [],
  [MULTI_CLASS, 'lx-coupon__item--two'],
  [MULTI_CLASS, 'lx-coupon__item--three'],
]

interface CouponLayout {
  /** The width of each coupon in pixels. */
  width: number
  rowClass: string[]
  /** The width of the row, if it has more than three coupons. */
  rowWidth?: string
}

// Pixels that the styles of `LXPreferCouponChart` add to the width of the coupons.
const COUPON_PADDING = 18
const GAP = 10
const ROW_MARGIN = 30

/**
 * Up to three coupons share the width of the screen. More coupons get a fixed width, and their row scrolls sideways.
 */
export const calcCouponLayout = (count: number, screenWidth: number) =>
  count <= rowClasses.length
    ? shareScreenWidth(count, screenWidth)
    : createScrollingRow(count, screenWidth)

function shareScreenWidth(count: number, screenWidth: number): CouponLayout {
  const gaps = GAP * (count - 1)
  const availableWidth = (screenWidth - ROW_MARGIN - gaps) / count
  const spareWidth = 1
  return { width: availableWidth - COUPON_PADDING - spareWidth, rowClass: rowClasses[count - 1] }
}

function createScrollingRow(count: number, screenWidth: number): CouponLayout {
  const width = 117
  const rowWidth = (width + COUPON_PADDING + GAP) * count + ROW_MARGIN
  const rowPercent = Math.trunc((rowWidth * 100) / screenWidth)
  return { width, rowClass: [MULTI_CLASS], rowWidth: `${rowPercent}%` }
}
