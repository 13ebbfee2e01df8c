import {
  DELIVERY_EXPRESS,
  DELIVERY_GETSELF,
  DELIVERY_LOGIST,
  DELIVERY_SENDHOME,
} from '@/core/constants'
import type { CouponKind } from '../customers/shop'
import { DAY, startOfToday } from '../ledger'
import type { Company } from '../world'

const deliveryModes = [DELIVERY_EXPRESS, DELIVERY_SENDHOME, DELIVERY_GETSELF, DELIVERY_LOGIST]

/** Express freight is charged by the piece, carrier freight by weight. */
const settings = {
  delivery: deliveryModes.join(','),
  express_use_freight: 1,
  express_freight_mode: 0,
  logist_use_freight: 1,
  logist_freight_mode: 1,
  zero_not_order: 0,
  display_type: 2,
  order_stockware_type: 0,
  pay_wxpay_open: 1,
  pay_alipay_open: 1,
  pay_debt_open: 1,
  pay_cash_open: 1,
}

const freight = (
  deliverymode: number,
  area: string,
  [first, firstsumto]: [number, number],
  [next, nextsumto]: [number, number],
  freefrom = 0,
) => ({ deliverymode, area, first, firstsumto, next, nextsumto, freefrom })

const freights = [
  freight(DELIVERY_EXPRESS, '', [10, 12], [10, 5]),
  freight(DELIVERY_EXPRESS, '35', [10, 8], [10, 3]),
  freight(DELIVERY_EXPRESS, '3501', [10, 5], [10, 2], 500),
  freight(DELIVERY_LOGIST, '', [30, 60], [10, 12]),
  freight(DELIVERY_LOGIST, '35', [30, 30], [10, 6]),
]

/** Coupon types in every state. Some of the valid ones are only given out at the till. */
function couponKinds(company: Company): CouponKind[] {
  const day = (days: number) => startOfToday() + days * DAY
  const kind = (name: string, decsumto: number, limitsumto: number, more = {}) => ({
    ...{ name, decsumto, limitsumto },
    startdate: day(-10),
    enddate: day(60) - 1,
    isstop: false,
    receivemode: 3,
    maxget: 1,
    total: 1000,
    ...more,
  })
  const kinds = [
    kind('新客立减', 5, 0),
    kind('满100减10', 10, 100, { maxget: 3 }),
    kind('满300减40', 40, 300),
    kind('收银台赠券', 3, 0, { receivemode: 1 }),
    kind('月底才能用的券', 8, 50, { startdate: day(20) }),
    kind('停发的券', 6, 50, { isstop: true }),
    kind('上月活动券', 15, 150, { startdate: day(-40), enddate: day(-3) - 1 }),
    kind('限量抢购券', 20, 100, { total: 1 }),
    // Enough coupon types for a second page of the list.
    ...Array.from({ length: 30 }, (_, place) =>
      kind(`第${place + 1}期周末券`, 2, 30, {
        startdate: day(-7 * (place + 2)),
        enddate: day(-7 * (place + 1)) - 1,
      }),
    ),
  ]
  return kinds.map((entry, place) => ({ ...entry, id: company.id * 1000 + place }))
}

/** Opens a company's shop for customers, with its settings, freight and coupons. */
export function openToCustomers(company: Company) {
  Object.assign(company.system, settings)
  company.shop.freights = freights
  company.shop.couponKinds = couponKinds(company)
}
