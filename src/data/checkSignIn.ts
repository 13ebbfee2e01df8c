import { lxapp } from '@/core/lxapp'
import { checkUser } from '@/server'

/** Asks the server who is signed in. The response includes the server's copy of the cart `cart_key`. */
export const checkSignIn = (cart_key = '') => {
  const { tenant_app_id, open_id } = lxapp
  return checkUser({ cart_key, tenant_app_id, open_id, plugs: ['kvs_mobile'] })
}
