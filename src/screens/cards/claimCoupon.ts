import { S2I } from '@/core/comDriver'
import {
  EVENT_BALANCE_CHANGE,
  PREFER_COUPON_TYPE_STATE_ACTIVE,
  PREFER_COUPON_TYPE_STATE_GONE,
} from '@/core/constants'
import { isRefusal } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { Timestamped, Form } from '@/framework'
import { plqGetPreferTypeList, webGetPreferCoupon } from '@/server'
import type { PreferCouponType } from '@/server/contract'

/** Makes all lists of coupons and all balances on the screen reload. */
const notifyOffersChanged = () => void lxapp.event.run(EVENT_BALANCE_CHANGE)

/**
 * Claims a coupon. If no response arrives, the coupon may have been claimed or not. So the next tap first checks
 * whether the server now counts more claims than `coupon`. The list must not reload before that tap: `coupon` would
 * then already have the new count.
 */
export async function claimCoupon(
  form: Pick<Form, 'sendOnce'>,
  coupon: Timestamped<PreferCouponType>,
) {
  const { id } = coupon
  const claim = form.sendOnce({
    target: `coupon${id}`,
    basedOn: coupon,
    send: () => webGetPreferCoupon(id),
    async find() {
      // If this was the last coupon of its type, the server now returns the type in the "gone" list.
      for (const state of [PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE]) {
        const { detail = [] } = await plqGetPreferTypeList(state)
        const latest = detail.find((type) => type.id === id)
        if (S2I(latest?.getcount) > S2I(coupon.getcount)) return true
      }
      return false
    },
  })
  const { outcome } = await claim.catch((error: unknown) => {
    if (isRefusal(error)) notifyOffersChanged()
    throw error
  })
  notifyOffersChanged()
  return outcome
}
