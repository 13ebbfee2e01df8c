import { urlParam } from '../comDriver/url'
import { COOK_HEAD, CUSTOMER_APPS } from '../constants'

/**
 * The prefix of all keys that the client stores on the device. Staff share one prefix, customers have one for each
 * company. So a customer's data from one company is not found when the same browser opens another company.
 */
export function storageKeyPrefix() {
  const { app_id, tenant_app_id } = urlParam()
  const isCustomer = CUSTOMER_APPS.includes(Number(app_id))
  return isCustomer ? `${COOK_HEAD}@${Number(tenant_app_id) || 0}:` : COOK_HEAD
}
