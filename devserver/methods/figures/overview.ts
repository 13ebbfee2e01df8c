import type { ManageCenterData, ManageCenterParam } from '@/server/contract'
import { DAY, startOfToday, sumUp, totals } from '../../ledger'
import type { Caller } from '../caller'
import { linesOf } from './lines'

/** The business overview. Its fixed periods are whole days; all but yesterday run through today. */
export function manageCenter({ company }: Caller, param: ManageCenterParam): ManageCenterData {
  const { needhead, ...filters } = param
  const today = startOfToday()
  const sales = (from: number, to?: number) => ({ sumto: totals(company, 'sale', from, to).sumto })
  return {
    ...(needhead && {
      today: sales(today),
      yesterday: sales(today - DAY, today),
      day7: sales(today - 7 * DAY),
      day30: sales(today - 30 * DAY),
    }),
    sale: sumUp(linesOf(company, 'sale', filters)),
    buy: sumUp(linesOf(company, 'buy', filters)),
  }
}
