/*
 * Decides which coupons customers can claim, which they hold and which they can use for an order.
 * A coupon refers to its kind by `kind_id`, and the shop keeps no counters: how many were given
 * out, and how many one client has claimed, is counted in `shop.coupons` at each call. Claiming
 * therefore just adds a coupon there, and the next call of `couponTypeFor` takes it into account.
 * Whether a coupon is used depends on the state of its order.
 */
import {
  PREFER_COUPON_TYPE_STATE_ACTIVE,
  PREFER_COUPON_TYPE_STATE_EXPIRE,
  PREFER_COUPON_TYPE_STATE_GONE,
  PREFER_COUPON_TYPE_STATE_STOP,
} from '@/core/constants'
import type { PreferCouponType } from '@/server/contract'
import { isWithdrawn, now } from '../ledger'
import { pageOf } from '../methods/basic'
import { Refusal } from '../refusal'
import type { Company } from '../world'
import type { Customer, CustomerMethods, SourcesFor, Visitor, VisitorMethods } from './caller'
import type { Coupon, CouponKind } from './shop'

/** The bit of `receivemode` for coupons that customers claim themselves. */
const BY_CUSTOMER = 2

function couponKindState({ shop }: Company, { id, isstop, enddate, total }: CouponKind): number {
  // The first reason that applies wins: a stopped kind is reported as stopped even if it has also
  // expired. `startdate` is not tested, so a kind can be claimed before its coupons become valid.
  // With a total of 100, the 100th coupon can still be given, and after it the kind is gone.
  if (isstop) return PREFER_COUPON_TYPE_STATE_STOP
  if (enddate < now()) return PREFER_COUPON_TYPE_STATE_EXPIRE
  const given = shop.coupons.filter(({ kind_id }) => kind_id === id).length
  return given < total ? PREFER_COUPON_TYPE_STATE_ACTIVE : PREFER_COUPON_TYPE_STATE_GONE
}

/** A coupon type as a visitor sees it, with the number of coupons they have already claimed. */
function couponTypeFor({ company, client }: Visitor, kind: CouponKind): PreferCouponType {
  const { id, name, decsumto, limitsumto, startdate, enddate, receivemode, maxget } = kind
  // Without a sign-in, `client?.id` is undefined and matches no coupon, so visitors get a count of
  // 0. Used coupons still count towards `maxget`.
  const getcount = company.shop.coupons.filter(
    (coupon) => coupon.kind_id === id && coupon.client_id === client?.id,
  ).length
  return {
    ...{ id, name, decsumto, limitsumto, startdate, enddate, receivemode, maxget, getcount },
    state: couponKindState(company, kind),
    getover: getcount >= maxget ? 1 : 0,
  }
}

/**
 * A missing id becomes `NaN`, which equals no id, so the result is undefined.
 */
const findCouponKind = ({ shop }: Company, id: unknown) =>
  shop.couponKinds.find((kind) => kind.id === Number(id))

export const couponsOf = ({ company, client }: Pick<Customer, 'company' | 'client'>) =>
  company.shop.coupons.filter(({ client_id }) => client_id === client.id)

/** The type of a coupon that the customer has. */
export const couponTypeOf = (customer: Customer, { kind_id }: Coupon) =>
  couponTypeFor(customer, findCouponKind(customer.company, kind_id)!)

/** Whether a coupon is unused. It becomes unused again if its order is cancelled. */
export const isUnused = ({ bills }: Company, { order_id }: Coupon) =>
  !bills.some((order) => order.id === order_id && !isWithdrawn(order))

/** The customer's coupons that are valid today for goods of this amount, the largest discount first. */
export function usableCoupons(customer: Customer, sumto: number) {
  const { company } = customer
  // The kind of each coupon must still exist, as its fields are read without a test. Both dates
  // and the limit are inclusive: a limit of 100 allows goods for 100, but not for 99.
  return couponsOf(customer)
    .filter((coupon) => isUnused(company, coupon))
    .map((coupon) => ({ coupon, kind: findCouponKind(company, coupon.kind_id)! }))
    .filter(({ kind }) => kind.startdate <= now() && now() <= kind.enddate)
    .filter(({ kind }) => kind.limitsumto <= sumto)
    .sort((a, b) => b.kind.decsumto - a.kind.decsumto)
}

/**
 * There is no text for the active state, because `webGetPreferCoupon` does not refuse it.
 */
const refusals: Record<number, string | undefined> = {
  [PREFER_COUPON_TYPE_STATE_STOP]: '该优惠券已停用！',
  [PREFER_COUPON_TYPE_STATE_EXPIRE]: '该优惠券已结束！',
  [PREFER_COUPON_TYPE_STATE_GONE]: '该优惠券已领光！',
}

/**
 * Lists every kind, including stopped ones and those that customers cannot claim.
 * `plqGetPreferTypeList` below is the narrower choice.
 */
export const couponSources: SourcesFor<Visitor, 'prefercouponcenter'> = {
  prefercouponcenter: (visitor, param) =>
    pageOf(
      visitor.company.shop.couponKinds.map((kind) => couponTypeFor(visitor, kind)),
      param,
    ),
}

export const couponVisitorMethods: VisitorMethods = {
  /** The coupon types that customers can claim themselves. */
  plqGetPreferTypeList: (visitor, { state }) => ({
    detail: visitor.company.shop.couponKinds
      .map((kind) => couponTypeFor(visitor, kind))
      .filter((type) => type.state === Number(state) && type.receivemode & BY_CUSTOMER),
  }),
}

export const couponMethods: CustomerMethods = {
  webGetPreferCoupon(customer, { prefer_coupon_type_id }) {
    const { world, company, client } = customer
    const kind = findCouponKind(company, prefer_coupon_type_id)
    // `receivemode` is a set of bits: 3 contains the bit 2 and passes, while 1 does not and is
    // refused.
    if (!kind || !(kind.receivemode & BY_CUSTOMER)) throw new Refusal('该优惠券不能领取！')
    const { state, getover } = couponTypeFor(customer, kind)
    // Any state other than 0 is a refusal, so this relies on the active state being 0.
    if (state) throw new Refusal(refusals[state])
    if (getover) throw new Refusal('您已领取过该优惠券！')
    const id = world.nextId++
    // Kind 5 and id 1234 give `YH500001234`. The coupon id is unique in the world, so the padded
    // part differs for each coupon.
    const number = `YH${kind.id}${String(id).padStart(8, '0')}`
    company.shop.coupons.push({ id, number, client_id: client.id, kind_id: kind.id })
  },

  // An id takes precedence over the number, which must match completely. Coupons of other
  // customers are not searched, so they give an empty list.
  getPreferCouponData: (customer, { prefer_coupon_id, searchstr }) =>
    couponsOf(customer)
      .filter(({ id, number }) =>
        prefer_coupon_id ? id === Number(prefer_coupon_id) : number === searchstr.trim(),
      )
      .map((coupon) => {
        const { id, number } = coupon
        return { id, number, prefer_coupon_type: couponTypeOf(customer, coupon) }
      }),
}
