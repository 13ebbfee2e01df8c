import { S2S, getCookie, isWXMini, isWXWeb, isWeiXin, urlParam } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { record } from './catalogue'
import type { StoredCart } from './contract'

export const checkUser = record('checkUser')

const storeCart = record('setCart')
export const setCart = (id: string, cart: StoredCart) =>
  storeCart({ tenant_app_id: lxapp.tenant_app_id, id, cart })

const wxThirdBand = record('wxThirdBand')

/** Binds the WeChat identity kept on this device to the signed-in operator, when theirs is another. */
export async function bandWeiXin() {
  const { wx_app_id } = urlParam()
  if (!isWeiXin() || !wx_app_id || !lxapp.operator?.id) return
  const open_id = S2S(getCookie(`${wx_app_id}_open_id`))
  const bound = isWXWeb() ? lxapp.operator.wx_open_id : lxapp.operator.mn_open_id
  if (open_id && open_id !== bound) await wxThirdBand({ mini: isWXMini() ? 1 : 0, open_id })
}
