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
 * The client's address with the company's own WeChat account added. Undefined if the address already names an account, if
 * the company has none, or outside WeChat.
 */
function urlWithWeChatAccount() {
  const companyAccount = S2S(lxapp.system?.wx_app_id)
  const hasAccount = !!urlParam().wx_app_id
  if (!isWXWeb() || !companyAccount || hasAccount) return
  return addUrlParam(location.href, `wx_app_id=${encodeURIComponent(companyAccount)}`)
}

let hasReopened = false

/**
 * If the client's address does not name the company's WeChat account yet, reloads the client with an address that does.
 * This is tried only once. After a failed attempt the user goes on working, and a later reload could lose typed data.
 */
export async function reloadWithWeChatAccount() {
  const address = urlWithWeChatAccount()
  if (!address || hasReopened) return
  hasReopened = true
  await navigateTo(address)
}

/** The user's identity (open id) for one of the WeChat accounts, as stored on this device. Empty if it is unknown. */
const storedOpenId = (wx_app_id: unknown) => S2S(getCookie(`${wx_app_id}_open_id`))

/**
 * The address with which the client can be reloaded to learn the user's WeChat identity. Undefined if reloading would not
 * help.
 */
export function urlToIdentifyUser() {
  if (!WX_OAUTH_URL) return
  const { wx_app_id } = urlParam()
  const open_id = storedOpenId(wx_app_id || lxapp.system?.wx_app_id)
  // A reload would only return the identity that the user is already linked to.
  const isLinked = !!open_id && open_id === lxapp.operator?.wx_open_id
  if (isLinked) return
  if (!wx_app_id) return urlWithWeChatAccount()
  // The address may contain a code with which WeChat has identified a user before. That code is used up, and in a forwarded
  // link it belongs to another user. Without a code in its address, the client requests a new one.
  const codeStateOrHash = /&(code|state)=[^&#]*|#.*/g
  return location.href.replace(codeStateOrHash, '')
}

/** Links the WeChat identity stored on this device to the signed-in operator, unless it is linked already. */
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
