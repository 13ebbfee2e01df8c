import { F2F, S2F } from '@/core/comDriver'
import {
  PAY_SCHEME_CLIENT,
  PAY_SCHEME_SERVER,
  PAY_TYPE_ALIPAY,
  PAY_TYPE_WEIXIN,
} from '@/core/constants'
import { container } from '@/core/platform/container'

/** A WeChat payment order that the server has prepared and signed. */
export interface WeiXinOrder {
  app_id: string
  mch_id: string
  notify_url: string
  [signed: string]: unknown
}

const ALIPAY_SUCCESS = 9000

/**
 * Pays with the WeChat or Alipay app on the phone. `payparam` is the order that the server has prepared and signed. Only two
 * combinations are supported: WeChat with `PAY_SCHEME_CLIENT` and Alipay with `PAY_SCHEME_SERVER`. Others do nothing.
 */
export async function pay(
  paytype: number,
  tradeno: string,
  price: number | string,
  payscheme: number,
  payparam: WeiXinOrder | string,
  onPaid?: (tradeno?: string) => unknown,
  onError?: (message: string) => void,
) {
  const fail = (code?: number) => onError?.(`支付失败,错误码:${code}`)

  if (paytype === PAY_TYPE_WEIXIN && payscheme === PAY_SCHEME_CLIENT) {
    const { app_id, mch_id, notify_url, ...signed } = payparam as WeiXinOrder
    const wxPay = nativeModule('wxPay')
    const account = { apiKey: app_id, mchId: mch_id, notifyUrl: notify_url }
    const ready = await wxPay.config(account)
    if (!ready.status) return fail(ready.code)
    const totalFee = F2F(S2F(price) * 100, 0) // in cents
    const order = { ...signed, description: '支付', totalFee, tradeNo: tradeno, feeType: 'CNY' }
    const paid = await wxPay.pay(order)
    if (!paid.status) return fail(paid.code)
    await onPaid?.(tradeno)
  }

  if (paytype === PAY_TYPE_ALIPAY && payscheme === PAY_SCHEME_SERVER) {
    const { code } = await nativeModule('aliPayPlus').payOrder({ orderInfo: payparam as string })
    if (code !== ALIPAY_SUCCESS) return fail(code)
    await onPaid?.()
  }
}

function nativeModule<Name extends 'wxPay' | 'aliPayPlus'>(name: Name) {
  const found = container.bridge?.module(name)
  if (!found) throw new Error('请在手机应用中支付！')
  return found
}
