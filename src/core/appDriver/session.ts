import { CUSTOMER_APPS } from '../constants'
import { lxapp } from '../lxapp'

/** Whether an app, this client's own unless told, is for those who buy from a company. */
export const isCustomerApp = (app_id: unknown = lxapp.app_id) =>
  CUSTOMER_APPS.includes(Number(app_id))

/** Head of the stored keys that belong to the signed-in operator of the present company. */
export const getCookieKey = () => `${lxapp.tenant_app?.id ?? ''}_${lxapp.operator?.id ?? ''}`

/** Names the tenant app that a page-data request is about. */
export const getComponentParam = <T extends object>(param: T) =>
  Object.assign(param, {
    tenant_app_id: (lxapp.isLogin && lxapp.tenant_app?.id) || lxapp.tenant_app_id,
  })

/** The boards that the home tab can show. */
export const getHomeReportAction = () => [
  { id: 'sale_report', caption: '销售报表' },
  { id: 'order_report', caption: '订单报表' },
  { id: 'buy_report', caption: '采购报表' },
  { id: 'stock_report', caption: '库存状况报表' },
]
