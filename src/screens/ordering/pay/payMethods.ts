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

/** A way to pay an order. Without an account nothing is paid now: it is only noted how that will be. */
export interface PayMethod {
  mode: number
  caption: string
  icon: string
  accounttype?: typeof ACCOUNT_TYPE_CLIENT_BALANCE | OnlineAccount
  /** The company's setting that offers it. */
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

/** What a company offers. Alipay cannot be reached from inside WeChat. */
export const offeredPayMethods = (system: Record<string, unknown>, inWeiXin: boolean) =>
  payMethods.filter(
    ({ mode, setting }) =>
      (!setting || S2I(system[setting])) && !(inWeiXin && mode === PLQ_PAYMODE_ALIPAY),
  )

export type OnlinePayMethod = PayMethod & { accounttype: OnlineAccount }

/** Whether a way leads to a payment service; money can be topped up in these alone. */
export const isOnline = (method?: PayMethod): method is OnlinePayMethod =>
  !!method?.accounttype && method.accounttype !== ACCOUNT_TYPE_CLIENT_BALANCE

/** The way that is chosen until the customer taps one: out of the balance as long as there is any. */
export const defaultPayMode = (offered: PayMethod[], balance: number): number =>
  offered.find(({ mode }) => balance > 0 || mode !== PLQ_PAYMODE_BALANCE)?.mode ?? PLQ_PAYMODE_NO

/** The first fault that stops a payment, in words. */
export function validatePayment(sumto: number, due: number, balance: number, method?: PayMethod) {
  if (method?.mode === PLQ_PAYMODE_BALANCE && sumto > balance) return '余额支付不能大于余额！'
  if (sumto > due) return '付款金额不能大于订单金额！'
  if (sumto <= 0) return '付款金额必须大于零！'
  if (F2F(sumto, DECIMAL_SUMTO) !== sumto) return '付款金额最多两位小数！'
}
