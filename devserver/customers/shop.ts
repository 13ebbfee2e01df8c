import type { CardChange, HeldCashCoupon, HeldSave } from './cards'
import type { Coupon, CouponKind } from './coupons'
import type { FreightRule } from './freight'

/** What a company keeps for its customers beside its records and bills. */
export interface Shop {
  /** The goods that customers follow, the latest first. */
  follows: { client_id: number; ware_id: number }[]
  freights: FreightRule[]
  couponKinds: CouponKind[]
  coupons: Coupon[]
  saves: HeldSave[]
  cashCoupons: HeldCashCoupon[]
  cardChanges: CardChange[]
}

export const openShop = (): Shop => ({
  follows: [],
  freights: [],
  couponKinds: [],
  coupons: [],
  saves: [],
  cashCoupons: [],
  cardChanges: [],
})
