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
import { leaveClientFor } from '@/core/platform/leaveClientFor'
import { WX_OAUTH_URL } from '@/core/settings'
import { command, recordMethod } from './methodBuilders'
import type { StoredCart } from './contract'

export const checkUser = recordMethod('checkUser')

const storeCart = command.record('setCart')
export const setCart = (id: string, cart: StoredCart) =>
  storeCart({ tenant_app_id: lxapp.tenant_app_id, id, cart })

const wxThirdBand = command.record('wxThirdBand')

/** The present address with the company's own WeChat account added, unless it names an account already. */
function addressForWeChatAccount() {
  const companyAccount = S2S(lxapp.system?.wx_app_id)
  if (!isWXWeb() || !companyAccount || urlParam().wx_app_id) return
  return addUrlParam(location.href, `wx_app_id=${encodeURIComponent(companyAccount)}`)
}

let hasReopened = false

/**
 * Reloads the client with the company's own WeChat account in its address, if there is none yet. This happens only once:
 * if it fails, the user goes on working, and a later reload could lose what they have typed.
 */
export async function reopenForWeChatAccount() {
  const address = addressForWeChatAccount()
  if (!address || hasReopened) return
  hasReopened = true
  await leaveClientFor(address)
}

/** The WeChat identity stored on this device for a WeChat account; empty if unknown. */
const storedOpenId = (wx_app_id: unknown) => S2S(getCookie(`${wx_app_id}_open_id`))

/**
 * The address to reload if the client does not know the user's WeChat identity yet. The present address may lack the
 * company's WeChat account, or contain an authorisation code that is used up or, in a forwarded link, belongs to someone
 * else. Returns undefined if reloading would not help.
 */
export function addressToIdentifyUser() {
  if (!WX_OAUTH_URL) return
  const { wx_app_id } = urlParam()
  const open_id = storedOpenId(wx_app_id || lxapp.system?.wx_app_id)
  // The operator is linked to this identity already, so a reload would return the same one.
  if (open_id && open_id === lxapp.operator?.wx_open_id) return
  if (!wx_app_id) return addressForWeChatAccount()
  return location.href.replace(/&(code|state)=[^&#]*|#.*/g, '')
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
