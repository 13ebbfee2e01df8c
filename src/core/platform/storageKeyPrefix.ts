import { urlParam } from '../comDriver/address'
import { COOK_HEAD, CUSTOMER_APPS } from '../constants'

/**
 * The prefix of all keys that the client stores on the device. Customers have one prefix per company. So the data of
 * staff and customers, and of different companies, is kept apart in one browser.
 */
export function storageKeyPrefix() {
  const { app_id, tenant_app_id } = urlParam()
  const isCustomer = CUSTOMER_APPS.includes(Number(app_id))
  return isCustomer ? `${COOK_HEAD}@${Number(tenant_app_id) || 0}:` : COOK_HEAD
}
