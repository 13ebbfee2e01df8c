import { CUSTOMER_APPS } from '../constants'
import { lxapp } from '../lxapp'

/**
 * Whether an app is for the customers of companies, not for their staff. By default the app that this client runs as.
 */
export const isCustomerApp = (app_id: unknown = lxapp.app_id) =>
  CUSTOMER_APPS.includes(Number(app_id))

/** Prefix of the storage keys for data of the signed-in user in the current company. */
export const getCookieKey = () => `${lxapp.tenant_app?.id ?? ''}_${lxapp.operator?.id ?? ''}`

/** The key under which this device stores data of the signed-in user in the current company. */
export const userStorageKey = (name: string) => getCookieKey() + name

/** Adds the company's app to a page-data request. */
export const getComponentParam = <T extends object>(param: T) =>
  Object.assign(param, {
    tenant_app_id: (lxapp.isLogin && lxapp.tenant_app?.id) || lxapp.tenant_app_id,
  })

/** The reports that the home tab can show. */
export const getHomeReportAction = () => [
  { id: 'sale_report', caption: '销售报表' },
  { id: 'order_report', caption: '订单报表' },
  { id: 'buy_report', caption: '采购报表' },
  { id: 'stock_report', caption: '库存状况报表' },
]
