import { S2I } from '@/core/comDriver'
import { PREFER_COUPON_TYPE_STATE_ACTIVE, PREFER_COUPON_TYPE_STATE_GONE } from '@/core/constants'
import { isRefusal } from '@/core/http'
import type { Dated, Form } from '@/framework'
import { plqGetPreferTypeList, webGetPreferCoupon } from '@/server'
import type { PreferCouponType } from '@/server/contract'

/**
 * Claims a coupon and shows anew what is on offer. Where a customer may have several, one whose answer was lost is not
 * claimed twice: what may have been claimed is looked for at the next tap, and what is on offer stays until then.
 */
export async function claimCoupon(
  form: Pick<Form, 'sendOnce'>,
  coupon: Dated<PreferCouponType>,
  showOffers: () => void,
) {
  const { id } = coupon
  const claim = form.sendOnce({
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
  const { outcome } = await claim.catch((error: unknown) => {
    if (isRefusal(error)) showOffers()
    throw error
  })
  showOffers()
  return outcome
}
