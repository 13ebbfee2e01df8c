import { PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Form } from '@/framework'
import { plqGetPreferTypeList, webGetPreferCoupon } from '@/server'
import type { PreferCouponType } from '@/server/contract'

/** Claims a coupon; where a customer may have several, one whose answer was lost is not claimed twice. */
export const claimCoupon = (form: Form, { id, getcount }: PreferCouponType) =>
  form.sendOnce({
    kind: `coupon${lxapp.operator?.id}_${id}`,
    send: () => webGetPreferCoupon(id),
    async find() {
      // It may have been the last one.
      for (const state of [PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE]) {
        const { detail } = await plqGetPreferTypeList(state)
        if (detail.some((kind) => kind.id === id && kind.getcount > getcount)) return true
      }
    },
  })
