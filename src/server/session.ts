import {
  S2S,
  addUrlParam,
  getCookie,
  isWXMini,
  isWXWeb,
  isWeiXin,
  urlParam,
} from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { navigateTo } from '@/core/platform/navigateTo'
import { WX_OAUTH_URL } from '@/core/settings'
import { command, recordMethod } from './methodBuilders'
import type { StoredCart } from './contract'

export const checkUser = recordMethod('checkUser')

const storeCart = command.record('setCart')
export const setCart = (id: string, cart: StoredCart) =>
  storeCart({ tenant_app_id: lxapp.tenant_app_id, id, cart })

const wxThirdBand = command.record('wxThirdBand')

/**
 * The current URL with the company's own WeChat account added. If the client is opened with it, WeChat tells the client who
 * the user is. Undefined if the URL already names an account, if the company has none, or outside WeChat.
 */
function urlWithWeChatAccount() {
  const companyAccount = S2S(lxapp.system?.wx_app_id)
  const hasAccount = !!urlParam().wx_app_id
  const canAddAccount = isWXWeb() && !!companyAccount && !hasAccount
  if (!canAddAccount) return
  return addUrlParam(location.href, `wx_app_id=${encodeURIComponent(companyAccount)}`)
}

let hasReloaded = false

/**
 * Reloads the client with a URL that names the company's WeChat account, unless the current URL already does. This is tried
 * only once. After a failed attempt the user goes on working, and a later reload could lose typed data.
 */
export async function reloadWithWeChatAccount() {
  const address = urlWithWeChatAccount()
  if (!address || hasReloaded) return
  hasReloaded = true
  await navigateTo(address)
}

/**
 * The user's WeChat identity (open id), as stored on this device. A user has a different one for each WeChat account of a
 * company. Empty if it is unknown.
 */
const storedOpenId = (wx_app_id: unknown) => S2S(getCookie(`${wx_app_id}_open_id`))

/**
 * The URL with which the client has to be reloaded to learn the user's WeChat identity: during the start, it then asks
 * WeChat who the user is. Undefined if a reload would not help.
 */
export function urlToIdentifyUser() {
  if (!WX_OAUTH_URL) return
  const { wx_app_id } = urlParam()
  const open_id = storedOpenId(wx_app_id || lxapp.system?.wx_app_id)
  // The identity is known already and linked to the signed-in user, so a reload would bring nothing new.
  const isLinked = !!open_id && open_id === lxapp.operator?.wx_open_id
  if (isLinked) return
  return wx_app_id ? urlWithoutCode() : urlWithWeChatAccount()
}

/**
 * The current URL without WeChat's code for the user. Each code works only once, and in a forwarded link it belongs to
 * another user. If there is no code in the URL, the client requests a new one from WeChat.
 */
function urlWithoutCode() {
  const codeStateOrHash = /&(code|state)=[^&#]*|#.*/g
  return location.href.replace(codeStateOrHash, '')
}

/** Links the WeChat identity that is stored on this device to the signed-in user, unless it is linked already. */
export async function bandWeiXin() {
  const { operator } = lxapp
  const { wx_app_id } = urlParam()
  if (!isWeiXin() || !lxapp.isLogin || !operator || !wx_app_id) return
  const field = isWXWeb() ? 'wx_open_id' : 'mn_open_id'
  const open_id = storedOpenId(wx_app_id)
  if (!open_id || open_id === operator[field]) return
  await wxThirdBand({ mini: isWXMini() ? 1 : 0, open_id })
  operator[field] = open_id
}

export const kvsGetWxSign = recordMethod('kvsGetWxSign')
