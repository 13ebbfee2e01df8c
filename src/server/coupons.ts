/*
 * Coupon calls: the types are queried with the `tenant_app_id` held at call time, while
 * `webGetPreferCoupon` goes out as a command.
 */
import { lxapp } from '@/core/lxapp'
import { command, recordMethod } from './methodBuilders'

const requestCouponTypes = recordMethod('plqGetPreferTypeList')
export const plqGetPreferTypeList = (state: number) =>
  requestCouponTypes({ state, tenant_app_id: lxapp.tenant_app_id })
export const webGetPreferCoupon = command.positional('webGetPreferCoupon', 'prefer_coupon_type_id')
