import { lxapp } from '@/core/lxapp'
import { checkUser } from '@/server'

/** Asks the server who is signed in, and for its copy of a cart. */
export const checkSignIn = (cart_key = '') => {
  const { tenant_app_id, open_id } = lxapp
  return checkUser({ cart_key, tenant_app_id, open_id, plugs: ['kvs_mobile'] })
}

/** Asks where the customer takes deliveries now: that may have been changed elsewhere. */
export async function askAddresses() {
  const { tenant_operator } = await checkSignIn()
  if (lxapp.operator) lxapp.operator.linker = tenant_operator?.linker
  return tenant_operator?.linker ?? []
}
