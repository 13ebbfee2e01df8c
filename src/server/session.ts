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
import { leaveFor } from '@/core/platform/leaveFor'
import { WX_OAUTH_URL } from '@/core/settings'
import { command, recordMethod } from './methodBuilders'
import type { StoredCart } from './contract'

export const checkUser = recordMethod('checkUser')

const storeCart = command.record('setCart')
export const setCart = (id: string, cart: StoredCart) =>
  storeCart({ tenant_app_id: lxapp.tenant_app_id, id, cart })

const wxThirdBand = command.record('wxThirdBand')

/** This page's address for the company's own WeChat account, where it was opened for none. */
function addressForWeChatAccount() {
  const companyAccount = S2S(lxapp.system?.wx_app_id)
  if (!isWXWeb() || !companyAccount || urlParam().wx_app_id) return
  return addUrlParam(location.href, `wx_app_id=${encodeURIComponent(companyAccount)}`)
}

let hasReopened = false

/**
 * Opens the page anew for the company's own WeChat account where it was opened for none. What has failed once is not tried
 * again: by then somebody may have typed something.
 */
export async function reopenForWeChatAccount() {
  const address = addressForWeChatAccount()
  if (!address || hasReopened) return
  hasReopened = true
  await leaveFor(address)
}

/** The WeChat identity that is kept on this device for an account; '' if it is not known. */
const openIdHere = (wx_app_id: unknown) => S2S(getCookie(`${wx_app_id}_open_id`))

/**
 * Where the page can learn who is there when it has not: it may have been opened for no account, without a way to
 * WeChat's authorisation, or with the code of a forwarded address, which is another's or used up.
 */
export function addressToIdentifyUser() {
  if (!WX_OAUTH_URL) return
  const { wx_app_id } = urlParam()
  const open_id = openIdHere(wx_app_id || lxapp.system?.wx_app_id)
  // The operator already has the identity of this device. Opening the page again would only bring the same one.
  if (open_id && open_id === lxapp.operator?.wx_open_id) return
  if (!wx_app_id) return addressForWeChatAccount()
  return location.href.replace(/&(code|state)=[^&#]*|#.*/g, '')
}

/** Binds the WeChat identity kept on this device to the signed-in operator, when theirs is another. */
export async function bandWeiXin() {
  const { operator } = lxapp
  const { wx_app_id } = urlParam()
  if (!isWeiXin() || !lxapp.isLogin || !operator || !wx_app_id) return
  const field = isWXWeb() ? 'wx_open_id' : 'mn_open_id'
  const open_id = openIdHere(wx_app_id)
  if (!open_id || open_id === operator[field]) return
  await wxThirdBand({ mini: isWXMini() ? 1 : 0, open_id })
  operator[field] = open_id
}

export const kvsGetWxSign = recordMethod('kvsGetWxSign')
