import { LOGIN_TYPE_QQ, LOGIN_TYPE_WX } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { container } from '@/core/platform/container'

/** Each method signs in with one app and returns the open id of the user's account there. */
const signInMethods: Record<number, (() => Promise<string>) | undefined> = {
  [LOGIN_TYPE_WX]: signInWithWeiXin,
  [LOGIN_TYPE_QQ]: signInWithQq,
}

/** Lets the user sign in with the WeChat or QQ app on the phone. `callback` gets the open id of the user's account there. */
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
  const { code } = requireSuccess(await weixin!.auth({}))
  return requireSuccess(await weixin!.getToken({ code })).openId
}

async function signInWithQq() {
  const qq = container.bridge?.module('QQPlus')
  const installation = await qq?.installed()
  if (!installation?.status) throw new Error('您没有安装QQ')
  return requireSuccess(await qq!.login()).openId
}

function requireSuccess<Answer extends { status: boolean }>(answer: Answer): Answer {
  if (!answer.status) throw new Error('登录失败')
  return answer
}
