/*
 * Maps the names of the report sources to the functions that compute them. The sources that need a
 * right check it first and pass the caller and the parameters on unchanged, so the functions
 * behind them check no rights themselves. Sales and purchases share one function and differ only
 * in the kind passed to it.
 */
import * as c from '@/core/constants'
import type { BalanceListParam, ListParam, StatListParam, StockWareParam } from '@/server/contract'
import { requireRight } from '../../rights'
import type { Caller } from '../caller'
import { balanceList } from './balances'
import { manageCenter } from './overview'
import { statistics } from './statistics'
import { stockList } from './stock'

/** Data sources of the report pages. All except the business overview need a right. */
export const figureSources = {
  managecenter: manageCenter,

  salelist(caller: Caller, param: StatListParam & ListParam) {
    requireRight(caller, c.ACTION_SALE_MANAGE_LIST, c.ACTION_ORDER_MANAGE_LIST)
    return statistics('sale', caller, param)
  },
  buylist(caller: Caller, param: StatListParam & ListParam) {
    requireRight(caller, c.ACTION_BUY_MANAGE_LIST)
    return statistics('buy', caller, param)
  },
  receivelist(caller: Caller, param: BalanceListParam & ListParam) {
    // One source serves the balances of customers and providers, so the requested partner types
    // decide which account right applies.
    const isOwed = param.clienttypes.includes(c.CLIENT_TYPE_CUSTOMER)
    requireRight(caller, isOwed ? c.ACTION_CUSTOMER_ACCOUNT : c.ACTION_PROVIDER_ACCOUNT)
    return balanceList(caller, param)
  },
  stockware(caller: Caller, param: StockWareParam & ListParam) {
    requireRight(caller, c.ACTION_STOCK_WARE)
    return stockList(caller, param)
  },
}
