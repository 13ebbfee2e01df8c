import { balances } from './balances'
import { manageCenter } from './overview'
import { statistics } from './statistics'

/** The data sources of the pages with figures. */
export const figureSources = {
  managecenter: manageCenter,
  salelist: statistics,
  buylist: statistics,
  receivelist: balances,
}
