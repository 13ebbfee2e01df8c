import { lxapp } from '@/core/lxapp'
import { checkUser } from '@/server'

/** Asks the server who is signed in, and for its copy of a cart. */
export const checkSignIn = (cart_key = '') => {
  const { tenant_app_id, open_id } = lxapp
  return checkUser({ cart_key, tenant_app_id, open_id, plugs: ['kvs_mobile'] })
}
