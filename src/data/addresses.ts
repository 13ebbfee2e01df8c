import { lxapp } from '@/core/lxapp'
import { checkSignIn } from './checkSignIn'

/** Asks where the customer takes deliveries now: that may have been changed elsewhere. */
export async function askAddresses() {
  const { tenant_operator } = await checkSignIn()
  if (lxapp.operator) lxapp.operator.linker = tenant_operator?.linker
  return tenant_operator?.linker ?? []
}
