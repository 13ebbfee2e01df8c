import { balances } from './balances'
import { manageCenter } from './overview'
import { statistics } from './statistics'
import { stockWare } from './stock'

/** The data sources of the pages with figures. */
export const figureSources = {
  managecenter: manageCenter,
  salelist: statistics,
  buylist: statistics,
  receivelist: balances,
  stockware: stockWare,
}
