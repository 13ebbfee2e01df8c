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
 * Pays with the WeChat or Alipay app on the phone. `payparam` contains the payment data that the server has signed.
 * Only WeChat with `PAY_SCHEME_CLIENT` and Alipay with `PAY_SCHEME_SERVER` are supported.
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
  const reportFailure = (code?: number) => onError?.(`支付失败,错误码:${code}`)

  if (paytype === PAY_TYPE_WEIXIN && payscheme === PAY_SCHEME_CLIENT) {
    const { status: isPaid, code } = await payInWeiXin(payparam as WeiXinOrder, tradeno, price)
    if (!isPaid) return reportFailure(code)
    await onPaid?.(tradeno)
  }

  if (paytype === PAY_TYPE_ALIPAY && payscheme === PAY_SCHEME_SERVER) {
    const { code } = await paymentModule('aliPayPlus').payOrder({ orderInfo: payparam as string })
    if (code !== ALIPAY_SUCCESS) return reportFailure(code)
    await onPaid?.()
  }
}

/** Pays with the WeChat app and returns its response. If `config` fails, returns the response to `config`. */
async function payInWeiXin(weiXinOrder: WeiXinOrder, tradeNo: string, price: number | string) {
  const { app_id, mch_id, notify_url, ...signed } = weiXinOrder
  const wxPay = paymentModule('wxPay')
  const ready = await wxPay.config({ apiKey: app_id, mchId: mch_id, notifyUrl: notify_url })
  if (!ready.status) return ready
  const totalFee = F2F(S2F(price) * 100, 0) // in cents
  return wxPay.pay({ ...signed, description: '支付', totalFee, tradeNo, feeType: 'CNY' })
}

function paymentModule<Name extends 'wxPay' | 'aliPayPlus'>(name: Name) {
  const found = container.bridge?.module(name)
  if (!found) throw new Error('请在手机应用中支付！')
  return found
}
