import type { ManageCenterData, ManageCenterParam } from '@/server/contract'
import { DAY, startOfToday, sumTurnover, turnoverSince } from '../../ledger'
import type { Caller } from '../caller'
import { filteredTurnover } from './lines'

/**
 * Data source of the business overview. The figures in its head are for whole days; all except yesterday's
 * include today.
 */
export function manageCenter({ company }: Caller, param: ManageCenterParam): ManageCenterData {
  const { needhead, ...filters } = param
  const today = startOfToday()
  const sales = (from: number, to?: number) => ({
    sumto: turnoverSince(company, 'sale', from, to).sumto,
  })
  return {
    ...(needhead && {
      today: sales(today),
      yesterday: sales(today - DAY, today),
      day7: sales(today - 7 * DAY),
      day30: sales(today - 30 * DAY),
    }),
    sale: sumTurnover(filteredTurnover(company, 'sale', filters)),
    buy: sumTurnover(filteredTurnover(company, 'buy', filters)),
  }
}
