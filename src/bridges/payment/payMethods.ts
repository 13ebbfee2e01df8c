import { addUrlParam, getCookie, isApp, isWXMini, isWXWeb } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import { container } from '@/core/platform/container'
import { navigateTo } from '@/core/platform/navigateTo'
import { loadWeiXinSdk } from '@/core/platform/weixin'
import { PAY_REFERRER, PAY_RETURN_URL } from '@/core/settings'
import { isOnTop, type Form } from '@/framework'
import { urlToIdentifyUser, bandWeiXin, kvsPayOrder, kvsThirdPayOrder } from '@/server'
import { SDK_MISSING, getWXThirdSign } from '../weixinSignature'
import {
  finishPayment,
  loadResultIfKnown,
  watchPayment,
  markAsPossiblyPaid,
  markAsUnpaid,
  payTypes,
  type PendingPayment,
} from './pendingPayment'

/** Opens the payment page of WeChat or Alipay. The mini program, WeChat and the app each have their own function. */
type PayMethod = (payment: PendingPayment) => Promise<unknown>

type PayPage = Awaited<ReturnType<typeof kvsPayOrder>>

const payOrderFields = ({ accounttype, billid, sumto }: PendingPayment) => ({
  type: payTypes[accounttype],
  billid,
  sumto,
})

/**
 * Opens the payment page of the mini program. Do not log or share the address of this page, because it contains the
 * sign-in token.
 */
const payInMiniProgram: PayMethod = async (payment) => {
  const { order_id: orderbillid, billid: gatherbillid, sumto, form } = payment
  const param = JSON.stringify({ token: getCookie('token'), orderbillid, gatherbillid, sumto })
  const url = `/pages/wxPay/wxPay?param=${encodeURIComponent(param)}`
  const sdk = await loadWeiXinSdk()
  if (!sdk) throw new Error(SDK_MISSING)
  sdk.miniProgram.navigateTo({ url })
  markAsPossiblyPaid(payment)
  void form.load(() => watchPayment(payment, 2000), '支付中...')
}

/**
 * Shows why nothing was paid, and offers to reopen the page at an address where WeChat identifies the customer. Without
 * such an address, only shows the message.
 */
async function offerToIdentifyCustomer(form: Form, fault: string) {
  const address = urlToIdentifyUser()
  if (!address) return form.showTip(fault)
  const wantsToReopen = await form.askDuringCommand(`${fault}是否重新打开页面后再试？`)
  if (wantsToReopen) await navigateTo(address)
}

const payInWeiXin: PayMethod = async (payment) => {
  const { form } = payment
  // WeChat only lets identified users pay. `bandWeiXin` links the customer's account to their WeChat identity.
  await bandWeiXin()
  const openid = lxapp.operator?.wx_open_id
  if (!openid) return offerToIdentifyCustomer(form, '微信openid不存在，不能支付！')
  const sdk = await getWXThirdSign()
  const { timeStamp, ...signed } = await kvsThirdPayOrder({ ...payOrderFields(payment), openid })
  if (!form.isOpen) return
  // WeChat may never report whether the customer has paid. So the bill is marked before the payment sheet opens.
  markAsPossiblyPaid(payment)
  sdk.chooseWXPay({
    timestamp: timeStamp,
    nonceStr: signed.nonceStr,
    package: signed.package,
    signType: 'MD5',
    paySign: signed.paySign,
    complete: (response) => processWeiXinResult(payment, response?.errMsg),
  })
}

/** Reacts to what WeChat reports after its payment sheet has closed. */
function processWeiXinResult(payment: PendingPayment, result?: string) {
  const { form } = payment
  const paymentFinished = watchPayment(payment)
  // Some versions of WeChat report no result. Then `watchPayment` gets the result from the server.
  if (result === undefined) return
  if (result === 'chooseWXPay:ok') {
    void blockPageUntilConfirmed(form, paymentFinished)
    return
  }
  markAsUnpaid(payment)
  // WeChat rejects a payment, for example, if the customer's shop account is linked to another WeChat user.
  const isRejected = result.startsWith('chooseWXPay:fail')
  if (isRejected && isOnTop(form))
    void form.submit(() => offerToIdentifyCustomer(form, '微信支付失败！'))
}

/** How long the page waits for the server to confirm a payment that WeChat has reported as paid. */
const CONFIRMATION_TIMEOUT = 30_000

/** Blocks the page after WeChat has taken the money, so that the customer does not pay again. */
const blockPageUntilConfirmed = (form: Form, paymentFinished: Promise<void>) =>
  form.submit(async () => {
    const confirmation = paymentFinished.then(() => true)
    const isConfirmed = await withTimeout(confirmation, CONFIRMATION_TIMEOUT)
    if (!isConfirmed && form.isOpen) form.showTip('微信已付款，商家尚未到账，请稍后查看！')
  }, '支付中...')

/**
 * Opens the payment page in another window of the app, and asks the customer whether the payment succeeded. If the
 * customer says yes, the client checks the payment on the server.
 */
const payInContainer: PayMethod = async (payment) => {
  const { form } = payment
  const page = await kvsPayOrder(payOrderFields(payment))
  if (!form.isOpen) return
  openPayPage(page)
  const saysPaid = await form.askDuringCommand('支付成功？')
  if (saysPaid) {
    markAsPossiblyPaid(payment)
    const result = await loadResultIfKnown(payment.billid)
    if (result !== 'unknown') return finishPayment(payment, result)
  }
  form.trueClose()
  void lxapp.event.run(payment.event)
  if (saysPaid) void watchPayment(payment)
}

/**
 * Opens the payment page of WeChat or Alipay. Its address must use https or belong to the server from which this client
 * was loaded. Anything else could be a forged payment page.
 */
function openPayPage({ mweb_url: weixinUrl, url: alipayUrl }: PayPage) {
  const address = weixinUrl ? addReturnUrl(weixinUrl) : alipayUrl
  const page = address ? new URL(address, location.href) : undefined
  const isSafe = page?.protocol === 'https:' || page?.origin === location.origin
  if (!page || !isSafe) throw new Error('支付页面无法打开！')
  const headers = weixinUrl && PAY_REFERRER ? { Referer: PAY_REFERRER } : undefined
  container.bridge!.openWindow('page1', page.href, headers)
}

const addReturnUrl = (address: string) =>
  PAY_RETURN_URL
    ? addUrlParam(address, `redirect_url=${encodeURIComponent(PAY_RETURN_URL)}`)
    : address

/** Returns the way to pay in the current environment, or undefined in a plain browser, where nobody can pay online. */
export function findPayMethod(): PayMethod | undefined {
  if (isWXMini()) return payInMiniProgram
  if (isWXWeb()) return payInWeiXin
  if (isApp()) return payInContainer
  return undefined
}
