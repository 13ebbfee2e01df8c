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

/** The customer holds more, or less can be had: whatever shows that loads anew. */
const notifyOffersChanged = () => void lxapp.event.run(EVENT_BALANCE_CHANGE)

/**
 * Claims a coupon. Where a customer may have several, one whose answer was lost is not claimed twice: it is looked for at
 * the next tap, and what is on offer stays until then.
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
      // It may have been the last one.
      for (const state of [PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE]) {
        const { detail = [] } = await plqGetPreferTypeList(state)
        const latest = detail.find((kind) => kind.id === id)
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
