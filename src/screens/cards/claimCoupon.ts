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
const reloadCouponsAndBalances = () => void lxapp.event.run(EVENT_BALANCE_CHANGE)

/**
 * Claims a coupon. If no response arrives, nobody knows whether the coupon was claimed. So the next tap first compares
 * two numbers: how often the customer had claimed this coupon when the list was loaded (`coupon.getcount`), and how
 * often now. The list must not reload before that tap, as both numbers would then be the same.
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
        const isClaimedAgain = S2I(latest?.getcount) > S2I(coupon.getcount)
        if (isClaimedAgain) return true
      }
      return false
    },
  })
  const { outcome } = await claim.catch((error: unknown) => {
    if (isRefusal(error)) reloadCouponsAndBalances()
    throw error
  })
  reloadCouponsAndBalances()
  return outcome
}
