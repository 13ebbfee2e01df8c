import { lxapp } from '@/core/lxapp'
import { checkSignIn } from './checkSignIn'

const cachedAddresses = () => JSON.stringify(lxapp.operator?.linker)

/** Loads the customer's delivery addresses from the server. They may have been changed on another device. */
export async function askAddresses() {
  const cachedAtStart = cachedAddresses()
  const { tenant_operator } = await checkSignIn()
  const { operator } = lxapp
  // Addresses that the customer has edited here during the request are newer than the response, so they stay.
  const wereEditedMeanwhile = cachedAddresses() !== cachedAtStart
  if (operator && tenant_operator && !wereEditedMeanwhile) operator.linker = tenant_operator.linker
  return tenant_operator?.linker ?? []
}
