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
 * The current URL with the company's WeChat account added. Opened with this URL, the client can ask WeChat who the user
 * is. Undefined if the URL already names an account, if the company has none, in a mini program, and outside WeChat.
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
 * If the URL lacks the company's WeChat account, adds it and reloads the client. Does this only once, because a later
 * reload could lose data that the user has typed.
 */
export async function reloadWithWeChatAccount() {
  const url = urlWithWeChatAccount()
  if (!url || hasReloaded) return
  hasReloaded = true
  await navigateTo(url)
}

/**
 * The user's "open id", as stored on this device. For each company's WeChat account (`wx_app_id`), WeChat gives the
 * same user another open id. Empty if unknown.
 */
const storedOpenId = (wx_app_id: unknown) => S2S(getCookie(`${wx_app_id}_open_id`))

/**
 * The URL that the client opens to ask WeChat for the user's open id. Undefined if the open id is already linked to the
 * signed-in user, or if it cannot be found out.
 */
export function urlToIdentifyUser() {
  if (!WX_OAUTH_URL) return
  const { wx_app_id: accountInUrl } = urlParam()
  const openID = storedOpenId(accountInUrl || lxapp.system?.wx_app_id)
  const isLinked = !!openID && openID === lxapp.operator?.wx_open_id
  if (isLinked) return
  return accountInUrl ? urlWithoutCode() : urlWithWeChatAccount()
}

/**
 * The current URL without WeChat's code, which works only once. Opened with this URL, the client requests a new code,
 * from which the server finds out the user's open id.
 */
function urlWithoutCode() {
  const codeStateOrHash = /&(code|state)=[^&#]*|#.*/g
  return location.href.replace(codeStateOrHash, '')
}

/** Links the WeChat open id stored on this device to the signed-in user. Does nothing if they are linked already. */
export async function bandWeiXin() {
  const { operator } = lxapp
  const { wx_app_id } = urlParam()
  if (!isWeiXin() || !lxapp.isLogin || !operator || !wx_app_id) return
  const open_id = storedOpenId(wx_app_id)
  const isMini = isWXMini()
  const field = isMini ? 'mn_open_id' : 'wx_open_id'
  const isLinked = operator[field] === open_id
  if (!open_id || isLinked) return
  await wxThirdBand({ mini: isMini ? 1 : 0, open_id })
  operator[field] = open_id
}

export const kvsGetWxSign = recordMethod('kvsGetWxSign')
