import { lxapp } from '@/core/lxapp'
import { command, record } from './catalogue'

const askCouponTypes = record('plqGetPreferTypeList')
export const plqGetPreferTypeList = (state: number) =>
  askCouponTypes({ state, tenant_app_id: lxapp.tenant_app_id })
export const webGetPreferCoupon = command.positional('webGetPreferCoupon', 'prefer_coupon_type_id')
