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

/** Makes everything that shows coupons or balances reload. */
const notifyOffersChanged = () => void lxapp.event.run(EVENT_BALANCE_CHANGE)

/**
 * Claims a coupon. If no response arrives, the next tap first checks whether the coupon was claimed after all. The
 * coupons on offer are not reloaded until then, as the check compares with their claim count.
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
      // Claiming the last coupon moves its type to the "gone" list, so both lists are searched.
      for (const state of [PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE]) {
        const { detail = [] } = await plqGetPreferTypeList(state)
        const latest = detail.find((type) => type.id === id)
        if (S2I(latest?.getcount) > S2I(coupon.getcount)) return true
      }
    },
  })
  const { outcome } = await claim.catch((error: unknown) => {
    if (isRefusal(error)) notifyOffersChanged()
    throw error
  })
  notifyOffersChanged()
  return outcome
}
