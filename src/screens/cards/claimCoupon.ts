import { S2I } from '@/core/comDriver'
import { PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE } from '@/core/constants'
import type { Dated, Form } from '@/framework'
import { plqGetPreferTypeList, webGetPreferCoupon } from '@/server'
import type { PreferCouponType } from '@/server/contract'

/** Claims a coupon; where a customer may have several, one whose answer was lost is not claimed twice. */
export function claimCoupon(form: Form, coupon: Dated<PreferCouponType>) {
  const { id } = coupon
  return form.sendOnce({
    about: `coupon${id}`,
    figures: coupon,
    send: () => webGetPreferCoupon(id),
    async find() {
      // It may have been the last one.
      for (const state of [PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE]) {
        const { detail = [] } = await plqGetPreferTypeList(state)
        const now = detail.find((kind) => kind.id === id)
        if (S2I(now?.getcount) > S2I(coupon.getcount)) return true
      }
    },
  })
}
