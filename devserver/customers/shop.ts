import type { CashCoupon, PreferCouponType, StoredValueCard } from '@/server/contract'

/** What a way of delivery costs to a place; the closest place counts. */
export interface FreightRule {
  deliverymode: number
  /** The first digits of the area codes it holds for; none for everywhere else. */
  area: string
  /** So many pieces, or kilograms, cost `firstsumto`, and each further `next` of them `nextsumto`. */
  first: number
  firstsumto: number
  next: number
  nextsumto: number
  /** Nothing is charged from this amount of goods on. */
  freefrom: number
}

/** A kind of coupon as a company has set it up. */
export interface CouponKind extends Omit<PreferCouponType, 'state' | 'getcount' | 'getover'> {
  isstop: boolean
  /** How many there are to give out. */
  total: number
}

/** A coupon that a customer has come by. */
export interface Coupon {
  id: number
  number: string
  client_id: number
  kind_id: number
  /** The order that it was used for last. */
  order_id?: number
}

/** A change of a card's points or stored value, or of a customer's where there is no card. */
export interface CardChange {
  card_id: number
  client_id: number
  createtime: number
  point: number
  sumto: number
}

type Owned<Kind> = Kind & { client_id: number }

/** What a company keeps for its customers beside its records and bills. */
export interface Shop {
  /** The goods that customers follow, the latest first. */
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
