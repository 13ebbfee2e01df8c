import { addUrlParam, getCookie, isApp, isWXMini, isWXWeb } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import { container } from '@/core/platform/container'
import { leaveFor } from '@/core/platform/leaveFor'
import { loadWeiXinSdk } from '@/core/platform/weixin'
import { PAY_REFERRER, PAY_RETURN_URL } from '@/core/settings'
import { isOnTop, type Form } from '@/framework'
import { addressToIdentifyUser, bandWeiXin, kvsPayOrder, kvsThirdPayOrder } from '@/server'
import { SDK_MISSING, getWXThirdSign } from '../weixinSignature'
import {
  finishPayment,
  watchPayment,
  markMaybePaid,
  payTypes,
  wasPaidInTime,
  type OpenPayment,
} from './openPayment'

/** Leads to where one pays, unless the customer has left meanwhile and so given it up. */
type PayMethod = (payment: OpenPayment) => Promise<unknown>

const payOrder = ({ accounttype, billid, sumto }: OpenPayment) => ({
  type: payTypes[accounttype],
  billid,
  sumto,
})

/** The mini program has a page of its own that pays. It needs the sign-in, so its address is told to nobody else. */
const payInMiniProgram: PayMethod = async (payment) => {
  const { order_id: orderbillid, billid: gatherbillid, sumto, form } = payment
  const param = JSON.stringify({ token: getCookie('token'), orderbillid, gatherbillid, sumto })
  const url = `/pages/wxPay/wxPay?param=${encodeURIComponent(param)}`
  const sdk = await loadWeiXinSdk()
  if (!sdk) throw new Error(SDK_MISSING)
  sdk.miniProgram.navigateTo({ url })
  markMaybePaid(payment)
  void form.load(() => watchPayment(payment, 2000), '支付中...')
}

/** Tells why nothing was paid. If opening the page again can provide the customer's identity, that is offered too. */
async function offerIdentity(form: Form, fault: string) {
  const address = addressToIdentifyUser()
  if (!address) return form.showTip(fault)
  if (await form.askDuringCommand(`${fault}是否重新打开页面后再试？`)) await leaveFor(address)
}

const payInWeiXin: PayMethod = async (payment) => {
  const { form } = payment
  // The start does not wait for that, and may have missed it.
  await bandWeiXin()
  const openid = lxapp.operator?.wx_open_id
  if (!openid) return offerIdentity(form, '微信openid不存在，不能支付！')
  const sdk = await getWXThirdSign()
  const { timeStamp, ...signed } = await kvsThirdPayOrder({ ...payOrder(payment), openid })
  if (!form.isOpen) return
  // It takes a moment to show, and may never tell how it went.
  markMaybePaid(payment)
  sdk.chooseWXPay({
    timestamp: timeStamp,
    nonceStr: signed.nonceStr,
    package: signed.package,
    signType: 'MD5',
    paySign: signed.paySign,
    complete(answer) {
      const end = watchPayment(payment)
      if (answer?.errMsg === 'chooseWXPay:ok') void holdPage(payment, end)
      else if (answer) markMaybePaid(payment, false)
      // For example because the account is bound to another person's WeChat.
      if (answer?.errMsg.startsWith('chooseWXPay:fail') && isOnTop(form))
        void form.submit(() => offerIdentity(form, '微信支付失败！'))
    },
  })
}

/** How long a customer who has paid watches until the server has heard of it. */
const CONFIRMATION_TIMEOUT = 30_000

/** Nobody pays again on a page whose payment WeChat has taken the money for. */
const holdPage = ({ form }: OpenPayment, end: Promise<void>) =>
  form.submit(async () => {
    const heard = await withTimeout(
      end.then(() => true),
      CONFIRMATION_TIMEOUT,
    )
    if (!heard && form.isOpen) form.showTip('微信已付款，商家尚未到账，请稍后查看！')
  }, '支付中...')

/** Pays on a page beside the client, and takes the customer's word only for when to look. */
const payInContainer: PayMethod = async (payment) => {
  const { form } = payment
  const page = await kvsPayOrder(payOrder(payment))
  if (!form.isOpen) return
  openPayPage(page)
  const done = await form.askDuringCommand('支付成功？')
  if (done) markMaybePaid(payment)
  const paid = done ? await wasPaidInTime(payment.billid) : undefined
  if (paid !== undefined) return finishPayment(payment, paid)
  form.trueClose()
  void lxapp.event.run(payment.event)
  if (done) void watchPayment(payment)
}

/** Only a page that nobody can have put in between. */
function openPayPage({ mweb_url, url }: { mweb_url?: string; url?: string }) {
  const address = mweb_url ? addReturnUrl(mweb_url) : url
  const page = address ? new URL(address, location.href) : undefined
  if (page?.protocol !== 'https:' && page?.origin !== location.origin)
    throw new Error('支付页面无法打开！')
  const headers = mweb_url && PAY_REFERRER ? { Referer: PAY_REFERRER } : undefined
  container.bridge!.openWindow('page1', page.href, headers)
}

const addReturnUrl = (address: string) =>
  PAY_RETURN_URL
    ? addUrlParam(address, `redirect_url=${encodeURIComponent(PAY_RETURN_URL)}`)
    : address

const payMethods: [isHere: () => boolean, road: PayMethod][] = [
  [isWXMini, payInMiniProgram],
  [isWXWeb, payInWeiXin],
  [isApp, payInContainer],
]

/** How one pays online where the client runs; a plain browser has no way. */
export const findPayMethod = () => payMethods.find(([isHere]) => isHere())?.[1]
