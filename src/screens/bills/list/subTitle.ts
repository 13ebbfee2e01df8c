import { getBillName } from '@/trade'
import { S2I } from '@/core/comDriver'
import {
  KVS_BILLTYPE_ACCOUNT,
  KVS_BILLTYPE_CASH_COUPON_RECHARGE,
  KVS_BILLTYPE_PREFER_COUPON_RECHARGE,
} from '@/core/constants'

/** Kinds of bills that have another name in lists than elsewhere. */
const specialNames: Record<number, string | undefined> = {
  [KVS_BILLTYPE_ACCOUNT]: '会记凭证',
  [KVS_BILLTYPE_CASH_COUPON_RECHARGE]: '代金劵充值单',
  [KVS_BILLTYPE_PREFER_COUPON_RECHARGE]: '优惠卷充值单',
}

/** Returns the name of a kind of bill in lists. Empty for stock checks and for unknown kinds. */
export const subTitle = (billtype: unknown) => specialNames[S2I(billtype)] ?? getBillName(billtype)
