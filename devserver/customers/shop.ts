import type { CashCoupon, PreferCouponType, StoredValueCard } from '@/server/contract'

/** The freight for a delivery mode and an area. If several rules match, the one for the smallest area applies. */
export interface FreightRule {
  deliverymode: number
  /** The first digits of the area codes that this rule is for. Empty for all other areas. */
  area: string
  /** The first `first` pieces or kilograms cost `firstsumto`; every `next` more cost `nextsumto`. */
  first: number
  firstsumto: number
  next: number
  nextsumto: number
  /** Freight is free if the goods cost at least this amount. 0 means never. */
  freefrom: number
}

/** A coupon type as the company has set it up. */
export interface CouponKind extends Omit<PreferCouponType, 'state' | 'getcount' | 'getover'> {
  isstop: boolean
  /** How many coupons of this type can be given out. */
  total: number
}

/** A coupon that a customer has received. */
export interface Coupon {
  id: number
  number: string
  client_id: number
  kind_id: number
  /** The order that the coupon was last used for. */
  order_id?: number
}

/** A change of points or balance: on a card or, if `card_id` is 0, in the customer's own account. */
export interface CardChange {
  card_id: number
  client_id: number
  createtime: number
  point: number
  sumto: number
}

type Owned<Kind> = Kind & { client_id: number }

/** The data of a company's shop for customers, in addition to its records and bills. */
export interface Shop {
  /** The favourite goods of all customers, the latest first. */
  follows: { client_id: number; ware_id: number }[]
  freights: FreightRule[]
  couponKinds: CouponKind[]
  coupons: Coupon[]
  storedValueCards: Owned<StoredValueCard>[]
  cashCoupons: Owned<CashCoupon>[]
  cardChanges: CardChange[]
}

export const createShop = (): Shop => ({
  follows: [],
  freights: [],
  couponKinds: [],
  coupons: [],
  storedValueCards: [],
  cashCoupons: [],
  cardChanges: [],
})
