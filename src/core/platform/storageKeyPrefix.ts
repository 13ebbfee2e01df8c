import { urlParam } from '../comDriver/address'
import { COOK_HEAD, CUSTOMER_APPS } from '../constants'

/**
 * The head of all that the client keeps on a device. Those who buy from a company have one for each company: so staff
 * and customers, and two shops, stay apart in one browser.
 */
export function storageKeyPrefix() {
  const { app_id, tenant_app_id } = urlParam()
  const isCustomer = CUSTOMER_APPS.includes(Number(app_id))
  return isCustomer ? `${COOK_HEAD}@${Number(tenant_app_id) || 0}:` : COOK_HEAD
}
