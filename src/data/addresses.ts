import { lxapp } from '@/core/lxapp'
import { checkSignIn } from './checkSignIn'

/** Asks where the customer takes deliveries now: that may have been changed elsewhere. */
export async function askAddresses() {
  const known = JSON.stringify(lxapp.operator?.linker)
  const { tenant_operator } = await checkSignIn()
  const { operator } = lxapp
  // What has been changed here since it was asked is newer.
  if (operator && tenant_operator && JSON.stringify(operator.linker) === known)
    operator.linker = tenant_operator.linker
  return tenant_operator?.linker ?? []
}
