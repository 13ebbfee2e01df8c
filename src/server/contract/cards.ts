import type { Done, Method } from '@/core/protocol'
import type { BillCard } from './bills'

/** A card that holds an amount of money. */
export interface StoredValueCard {
  id: number
  /** The card number. */
  name: string
  /** The name of the holder. */
  username: string
  sumto: number
  createtime: number
  enddate: number
  state: number
}

/** A coupon worth the amount `sumto`. */
export interface CashCoupon {
  id: number
  /** The coupon number. */
  name: string
  sumto: number
  createtime: number
  enddate: number
  state: number
}

/** A type of coupon that takes the amount `decsumto` off a purchase. */
export interface PreferCouponType {
  id: number
  name: string
  decsumto: number
  /** The minimum purchase; 0 for any. */
  limitsumto: number
  startdate: number
  enddate: number
  /** One of `PREFER_COUPON_TYPE_STATE_*`. */
  state: number
  /** Each bit allows one way to get the coupon. The bit 2 lets customers claim it themselves. */
  receivemode: number
  /** How many coupons the current customer has claimed, and the maximum per customer. */
  getcount: number
  maxget: number
  /** 1 if the current customer cannot claim any more of these coupons. */
  getover: number
}

/** A discount coupon of a customer. */
export interface PreferCoupon {
  id: number
  number: string
  prefer_coupon_type: PreferCouponType
}

/** A top-up of a card, or of a customer's stored money. */
export interface CardRechargeRequest {
  tenant_id: number
  tenant_app_id: number
  accounttype: number
  /** The credited amount, and the price that the customer pays for it. */
  billsumto: number
  paysumto: number
}

interface Log<Row = Record<string, unknown>> {
  detail?: Row[]
}

/** The type `unknown` stands for results that the client does not use yet. */
export interface CardMethods {
  getCardData: Method<
    { card_id?: number | null; searchstr: string; name?: string | null; checkstate: number },
    BillCard[]
  >
  getSaveData: Method<{ save_id?: number; searchstr: string }, StoredValueCard[]>
  getCashCouponData: Method<{ cash_coupon_id?: number; searchstr: string }, CashCoupon[]>
  getPreferCouponData: Method<{ prefer_coupon_id?: number; searchstr: string }, PreferCoupon[]>

  /** Without a sign-in, `tenant_app_id` has to name the company. */
  plqGetPreferTypeList: Method<
    { state: number; tenant_app_id?: number },
    { detail: PreferCouponType[] }
  >
  webGetPreferCoupon: Method<{ prefer_coupon_type_id: number }, Done>

  /** The two methods for top-ups return the id of the bill that the customer has to pay. */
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
