import { CUSTOMER_APPS } from '../constants'
import { lxapp } from '../lxapp'

/** Whether an app is for customers, not for staff. Without an argument, checks the app that is running. */
export const isCustomerApp = (app_id: unknown = lxapp.app_id) =>
  CUSTOMER_APPS.includes(Number(app_id))

/** Identifies the signed-in user and the current company. Storage keys for this user's data contain this text. */
export const getCookieKey = () => `${lxapp.tenant_app?.id ?? ''}_${lxapp.operator?.id ?? ''}`

/** The storage key for data that belongs to the signed-in user in the current company. */
export const userStorageKey = (name: string) => getCookieKey() + name

/**
 * Adds `tenant_app_id`, which identifies the company, to a request for page data. While nobody is signed in, the id
 * comes from the URL.
 */
export function getComponentParam<T extends object>(param: T) {
  const signedInAppId = lxapp.isLogin ? lxapp.tenant_app?.id : undefined
  return Object.assign(param, { tenant_app_id: signedInAppId || lxapp.tenant_app_id })
}

export const getHomeReportAction = () => [
  { id: 'sale_report', caption: '销售报表' },
  { id: 'order_report', caption: '订单报表' },
  { id: 'buy_report', caption: '采购报表' },
  { id: 'stock_report', caption: '库存状况报表' },
]
