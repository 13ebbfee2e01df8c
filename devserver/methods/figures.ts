import type { ManageCenterData, ManageCenterParam } from '@/server/contract'
import { DAY, startOfToday, sumUp, totals, turnoverRows, type Turnover } from '../ledger'
import type { Caller } from './caller'

/** The business overview. Its fixed periods are whole days; all but yesterday run through today. */
function manageCenter({ company }: Caller, param: ManageCenterParam): ManageCenterData {
  const { needhead, startdate, enddate, stock_id } = param
  const today = startOfToday()
  const sales = (from: number, to?: number) => ({ sumto: totals(company, 'sale', from, to).sumto })
  const ofPeriod = (kind: Turnover) =>
    sumUp(
      turnoverRows(company, kind, startdate, enddate + 1).filter(
        ({ row }) => !stock_id || (row.stock_out_id || row.stock_in_id) === stock_id,
      ),
    )
  return {
    ...(needhead && {
      today: sales(today),
      yesterday: sales(today - DAY, today),
      day7: sales(today - 7 * DAY),
      day30: sales(today - 30 * DAY),
    }),
    sale: ofPeriod('sale'),
    buy: ofPeriod('buy'),
  }
}

/** The data sources of the pages with figures. */
export const figureSources = { managecenter: manageCenter }
