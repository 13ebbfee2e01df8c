import { LOGIN_TYPE_QQ, LOGIN_TYPE_WX } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { container } from '@/core/platform/container'

/** Each method signs in with the WeChat or QQ app and returns the open id, which is the app's id for the user. */
const signInMethods: Record<number, (() => Promise<string>) | undefined> = {
  [LOGIN_TYPE_WX]: signInWithWeiXin,
  [LOGIN_TYPE_QQ]: signInWithQq,
}

/** Lets the user sign in with the WeChat or QQ app on the phone. `callback` gets the user's open id. */
export async function thirdLogin(logintype: number, callback?: (openid: string) => void) {
  const signIn = signInMethods[logintype]
  if (!signIn || !container.isPresent) return
  try {
    const openid = await signIn()
    callback?.(openid)
  } catch (error) {
    void lxapp.showError((error as Error).message)
  }
}

async function signInWithWeiXin() {
  const weixin = container.bridge?.module('wx')
  const installation = await weixin?.isInstalled()
  if (!installation?.installed) throw new Error('您没有安装微信')
  const { code } = requireSignedIn(await weixin!.auth({}))
  const { openId } = requireSignedIn(await weixin!.getToken({ code }))
  return openId
}

async function signInWithQq() {
  const qq = container.bridge?.module('QQPlus')
  const installation = await qq?.installed()
  if (!installation?.status) throw new Error('您没有安装QQ')
  const { openId } = requireSignedIn(await qq!.login())
  return openId
}

function requireSignedIn<Response extends { status: boolean }>(response: Response): Response {
  if (!response.status) throw new Error('登录失败')
  return response
}
