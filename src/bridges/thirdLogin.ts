import { LOGIN_TYPE_QQ, LOGIN_TYPE_WX } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { container } from '@/core/platform/container'

/** Signs in with WeChat or QQ on the phone; `callback` gets the open id of who did. */
export async function thirdLogin(logintype: number, callback?: (openid: string) => void) {
  const ask = { [LOGIN_TYPE_WX]: askWeiXin, [LOGIN_TYPE_QQ]: askQq }[logintype]
  if (!ask || !container.present) return
  try {
    const openid = await ask()
    callback?.(openid)
  } catch (error) {
    void lxapp.showError((error as Error).message)
  }
}

async function askWeiXin() {
  const weixin = container.bridge?.module('wx')
  if (!(await weixin?.isInstalled())?.installed) throw new Error('您没有安装微信')
  const { code } = accepted(await weixin!.auth({}))
  return accepted(await weixin!.getToken({ code })).openId
}

async function askQq() {
  const qq = container.bridge?.module('QQPlus')
  if (!(await qq?.installed())?.status) throw new Error('您没有安装QQ')
  return accepted(await qq!.login()).openId
}

function accepted<Answer extends { status: boolean }>(answer: Answer): Answer {
  if (!answer.status) throw new Error('登录失败')
  return answer
}
