import { S2I } from '@/core/comDriver'
import {
  EVENT_BALANCE_CHANGE,
  PREFER_COUPON_TYPE_STATE_ACTIVE,
  PREFER_COUPON_TYPE_STATE_GONE,
} from '@/core/constants'
import { isRefusal } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { WithChangeCount, Form } from '@/framework'
import { plqGetPreferTypeList, webGetPreferCoupon } from '@/server'
import type { PreferCouponType } from '@/server/contract'

const reloadCouponsAndBalances = () => void lxapp.event.run(EVENT_BALANCE_CHANGE)

/**
 * Claims a coupon. If no response arrives, the next tap first checks whether the number of claims has grown since
 * `coupon` was loaded. So the list must not reload before that tap.
 */
export async function claimCoupon(
  form: Pick<Form, 'sendOnce'>,
  coupon: WithChangeCount<PreferCouponType>,
) {
  const { id } = coupon
  const claim = form.sendOnce({
    target: `coupon${id}`,
    basedOn: coupon,
    send: () => webGetPreferCoupon(id),
    find: () => isClaimedSince(coupon),
  })
  const { outcome } = await claim.catch((error: unknown) => {
    if (isRefusal(error)) reloadCouponsAndBalances()
    throw error
  })
  reloadCouponsAndBalances()
  return outcome
}

/** Whether this customer has claimed more coupons of this type since `couponBefore` was loaded. */
async function isClaimedSince(couponBefore: PreferCouponType) {
  // Claiming the last coupon moves it from the list of active coupons to that of used-up ones, so both are searched.
  for (const state of [PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE]) {
    const { detail = [] } = await plqGetPreferTypeList(state)
    const couponNow = detail.find(({ id }) => id === couponBefore.id)
    if (S2I(couponNow?.getcount) > S2I(couponBefore.getcount)) return true
  }
  return false
}
