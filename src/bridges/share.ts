/*
 * Chooses a way to share from the type and the environment. In the app, the helpers first ask
 * whether WeChat or QQ is installed, then start the share without waiting for its outcome. The
 * returned promise therefore settles early, and a failed share appears only as an error message.
 * In WeChat pages the signed SDK has to be ready before the menu content can be set, while mini
 * programs get the same data as a message.
 */
import { debug, isApp, isWXMini, isWXWeb } from '@/core/comDriver'
import { SHARE_WX_QQ, SHARE_WX_SESSION, SHARE_WX_TIMELINE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { container } from '@/core/platform/container'
import { loadWeiXinSdk } from '@/core/platform/weixin'
import { WX_APP_KEY } from '@/core/settings'
import { getWXThirdSign } from './weixinSignature'

const UNKNOWN_ERROR = -1
/**
 * The type includes `undefined` because a code may have no entry here; such a failure is not
 * shown.
 */
const shareErrors: Record<number, string | undefined> = {
  [UNKNOWN_ERROR]: '未知错误',
  0: '分享成功',
  1: 'apiKey非法',
  2: '已取消分享',
  3: '发送失败',
  4: '授权拒绝',
  5: '微信服务器返回的不支持错误',
  6: '注册SDK失败',
}

/**
 * Shares a page through WeChat or QQ. QQ needs the phone app. On pages opened in WeChat, this only sets what the user
 * then shares with WeChat's menu.
 */
export async function wxThirdShare(
  type: number,
  title: string,
  desc: string,
  imgUrl: string,
  link: string,
  param: object,
) {
  // QQ receives the link as plain text, without title, description or picture.
  if (type === SHARE_WX_QQ) return isApp() ? shareToQq(link) : undefined
  if (type !== SHARE_WX_SESSION && type !== SHARE_WX_TIMELINE) return

  if (isApp()) await shareToWeiXin(type, title, desc, link)
  else if (isWXWeb()) {
    const fail = ({ errMsg }: { errMsg: string }) => void lxapp.showError(errMsg)
    const sdk = await getWXThirdSign()
    sdk.onMenuShareAppMessage({ title, desc, link, imgUrl, success: debug, fail })
  } else if (isWXMini()) {
    const sdk = await loadWeiXinSdk()
    sdk?.miniProgram.postMessage({ data: { title, desc, link, imgUrl, param } })
  }
}

/** Older version of `wxThirdShare`: shares no picture, and does nothing in WeChat mini programs. */
export const share = async (type: number, title: string, desc: string, link: string) =>
  isWXMini() ? undefined : wxThirdShare(type, title, desc, '', link, {})

async function shareToWeiXin(type: number, title: string, description: string, contentUrl: string) {
  const weixin = container.bridge?.module('wx')
  const installation = await weixin?.isInstalled()
  // Without a bridge, `installation` is undefined and this message appears too. Past this line
  // `weixin` exists, which the `!` below relies on.
  if (!installation?.installed) return lxapp.showError('您没有安装微信')
  const scene = type === SHARE_WX_SESSION ? 'session' : 'timeline'
  const page = { apiKey: WX_APP_KEY, scene, title, description, contentUrl } as const
  void weixin!.shareWebpage(page).then(({ status: isShared, code }) => {
    if (isShared) return
    // A failure without a code counts as -1 and shows 未知错误; code 2 shows 已取消分享.
    const failure = shareErrors[code ?? UNKNOWN_ERROR]
    if (failure) void lxapp.showError(failure)
  })
}

async function shareToQq(text: string) {
  const qq = container.bridge?.module('qq')
  const installation = await qq?.installed()
  if (!installation?.status) return lxapp.showError('您没有安装QQ')
  // There is no table of texts for QQ, so the user sees the bare code.
  void qq!.shareText({ text }).then(({ status: isShared, code }) => {
    if (!isShared) void lxapp.showError(String(code))
  })
}
