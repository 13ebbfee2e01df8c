import type { Done, Method } from '@/core/protocol'
import type { BillCard } from './bills'

/** A card with money on it. */
export interface StoredValueCard {
  id: number
  /** Its number. */
  name: string
  /** Who holds it. */
  username: string
  sumto: number
  createtime: number
  enddate: number
  state: number
}

/** Worth an amount of money, once. */
export interface CashCoupon {
  id: number
  /** Its number. */
  name: string
  sumto: number
  createtime: number
  enddate: number
  state: number
}

/** Coupons of one kind: an amount off a purchase that is large enough. */
export interface PreferCouponType {
  id: number
  name: string
  decsumto: number
  /** The purchase that it takes; 0 for any. */
  limitsumto: number
  startdate: number
  enddate: number
  /** `PREFER_COUPON_TYPE_STATE_*`, or 3 when all have been given out. */
  state: number
  /** A set of ways to come by one; customers may claim it themselves where the bit of value 2 is set. */
  receivemode: number
  /** How many who asks has claimed, and how many one may claim. */
  getcount: number
  maxget: number
  /** Who asks may claim no further one. */
  getover: number
}

/** A coupon that a customer holds. */
export interface PreferCoupon {
  id: number
  number: string
  prefer_coupon_type: PreferCouponType
}

/** Money for a card, or for a customer's own stored value. */
export interface CardRechargeRequest {
  tenant_id: number
  tenant_app_id: number
  accounttype: number
  /** What is credited, and what that costs by the tiers of the card type. */
  billsumto: number
  paysumto: number
}

interface Log<Row = Record<string, unknown>> {
  detail?: Row[]
}

/** What nothing reads yet stays as the server sends it. */
export interface CardMethods {
  getCardData: Method<
    { card_id?: number | null; searchstr: string; name?: string | null; checkstate: number },
    BillCard[]
  >
  getSaveData: Method<{ save_id?: number; searchstr: string }, StoredValueCard[]>
  getCashCouponData: Method<{ cash_coupon_id?: number; searchstr: string }, CashCoupon[]>
  getPreferCouponData: Method<{ prefer_coupon_id?: number; searchstr: string }, PreferCoupon[]>

  /** Without a sign-in `tenant_app_id` names the company. */
  plqGetPreferTypeList: Method<
    { state: number; tenant_app_id?: number },
    { detail: PreferCouponType[] }
  >
  webGetPreferCoupon: Method<{ prefer_coupon_type_id: number }, Done>

  /** Each answers the id of the bill to pay. */
  cardSaveRecharge: Method<CardRechargeRequest & { client_id: number }, number>
  cardSaveCardRecharge: Method<CardRechargeRequest & { card_id: number }, number>

  getCardLogList: Method<object, Log>
  getCardPointChangeList: Method<object, Log>
  getCardSaveChangeList: Method<object, Log>
  getSaveLogList: Method<object, Log>
  getCashCouponLogList: Method<object, Log>
  getPreferCouponLogList: Method<object, Log>
  getCardAddList: Method<object, unknown>

  searchSave: Method<{ name: string; password: string }, unknown>
  searchCashCoupon: Method<{ name: string }, unknown>
  searchPreferCoupon: Method<{ name: string }, unknown>
  getCardServices: Method<{ card_id: number; client_id: number }, unknown>
  cardDelay: Method<
    { card_id: number; service_id: number; ware_id: number; expiredate: number },
    Done
  >
  cardAddService: Method<object, Done>
  cardDecService: Method<object, Done>
  cardService: Method<object, Done>
  cardPassword: Method<object, Done>
  cardUpgrade: Method<object, Done>
  cardState: Method<object, Done>
  cardChangeName: Method<object, Done>
  cardPointSave: Method<object, Done>
  cardPointChange: Method<object, Done>
  gatherMoney: Method<object, unknown>
  saveRecharge: Method<object, unknown>
  savePassword: Method<object, Done>
  getVisitPreferCouponType: Method<object, unknown>
  receiveVisitPreferCoupon: Method<object, Done>
  getMemberList: Method<object, unknown>
  getCouponList: Method<object, unknown>
}
