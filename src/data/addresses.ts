import { lxapp } from '@/core/lxapp'
import { checkSignIn } from './checkSignIn'

/** Loads the customer's delivery addresses from the server. They may have been changed on another device. */
export async function askAddresses() {
  const cachedAddresses = () => JSON.stringify(lxapp.operator?.linker)
  const addressesBefore = cachedAddresses()
  const { tenant_operator } = await checkSignIn()
  const { operator } = lxapp
  // Addresses that the customer has edited here during the request are newer than the response, so they stay.
  const wereEditedMeanwhile = cachedAddresses() !== addressesBefore
  if (operator && tenant_operator && !wereEditedMeanwhile) operator.linker = tenant_operator.linker
  return tenant_operator?.linker ?? []
}
