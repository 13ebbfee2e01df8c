import type { OnlineAccount } from '@/bridges/payment'
import { F2F, S2I } from '@/core/comDriver'
import {
  ACCOUNT_TYPE_ALIPAY,
  ACCOUNT_TYPE_CLIENT_BALANCE,
  ACCOUNT_TYPE_WEIXIN,
  DECIMAL_SUMTO,
  PLQ_PAYMODE_ALIPAY,
  PLQ_PAYMODE_BALANCE,
  PLQ_PAYMODE_DEBIT,
  PLQ_PAYMODE_FACE,
  PLQ_PAYMODE_NO,
  PLQ_PAYMODE_WEIXIN,
} from '@/core/constants'

/** A payment method. Without an `accounttype`, the customer pays later, e.g. on delivery. */
export interface PayMethod {
  mode: number
  caption: string
  icon: string
  accounttype?: typeof ACCOUNT_TYPE_CLIENT_BALANCE | OnlineAccount
  /** The company setting that enables this method. Without `setting`, the method is always offered. */
  setting?: string
}

const payMethods: PayMethod[] = [
  {
    mode: PLQ_PAYMODE_BALANCE,
    caption: '余额支付',
    icon: 'balance',
    accounttype: ACCOUNT_TYPE_CLIENT_BALANCE,
  },
  {
    mode: PLQ_PAYMODE_WEIXIN,
    caption: '微信支付',
    icon: 'WeChat',
    accounttype: ACCOUNT_TYPE_WEIXIN,
    setting: 'pay_wxpay_open',
  },
  {
    mode: PLQ_PAYMODE_ALIPAY,
    caption: '支付宝支付',
    icon: 'Alipay',
    accounttype: ACCOUNT_TYPE_ALIPAY,
    setting: 'pay_alipay_open',
  },
  { mode: PLQ_PAYMODE_DEBIT, caption: '我要挂帐', icon: 'success', setting: 'pay_debt_open' },
  { mode: PLQ_PAYMODE_FACE, caption: '货到付款', icon: 'payment', setting: 'pay_cash_open' },
]

/** The methods that the company offers. Alipay does not work inside WeChat. */
export const offeredPayMethods = (system: Record<string, unknown>, inWeiXin: boolean) =>
  payMethods.filter(({ mode, setting }) => {
    if (inWeiXin && mode === PLQ_PAYMODE_ALIPAY) return false
    return !setting || S2I(system[setting])
  })

export type OnlinePayMethod = PayMethod & { accounttype: OnlineAccount }

/** Whether customers pay with this method through an online payment service. */
export const isOnlineMethod = (method?: PayMethod): method is OnlinePayMethod =>
  !!method?.accounttype && method.accounttype !== ACCOUNT_TYPE_CLIENT_BALANCE

/** The payment method that is selected at first. Paying from the balance is skipped if the balance is empty. */
export function defaultPayMode(offered: PayMethod[], balance: number): number {
  const usable = offered.filter(({ mode }) => mode !== PLQ_PAYMODE_BALANCE || balance > 0)
  return usable[0]?.mode ?? PLQ_PAYMODE_NO
}

export function validatePayment(sumto: number, due: number, balance: number, method?: PayMethod) {
  if (method?.mode === PLQ_PAYMODE_BALANCE && sumto > balance) return '余额支付不能大于余额！'
  if (sumto > due) return '付款金额不能大于订单金额！'
  if (sumto <= 0) return '付款金额必须大于零！'
  if (F2F(sumto, DECIMAL_SUMTO) !== sumto) return '付款金额最多两位小数！'
}
