import { lxapp } from '@/core/lxapp'
import { checkSignIn } from './checkSignIn'

/** Loads the customer's delivery addresses, which may have been changed on another device. */
export async function askAddresses() {
  const addressesBefore = JSON.stringify(lxapp.operator?.linker)
  const { tenant_operator } = await checkSignIn()
  const { operator } = lxapp
  // Addresses that were changed here during the request are newer than the response.
  const isUnchanged = JSON.stringify(operator?.linker) === addressesBefore
  if (operator && tenant_operator && isUnchanged) operator.linker = tenant_operator.linker
  return tenant_operator?.linker ?? []
}
