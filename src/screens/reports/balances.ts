import { CLIENT_TYPE_CUSTOMER, CLIENT_TYPE_PROVIDER } from '@/core/constants'
import { quantity } from '@/core/filters'
import type { AccountBalanceRow, BalanceSums } from '@/server/contract'
import { yuanAsSent, type Figure } from './figure'

/** Describes the list of open amounts for customers or for suppliers. */
export interface Balances {
  clienttypes: number[]
  totalFigures: (sums: Partial<BalanceSums>) => Figure[]
  rowFigures: (row: AccountBalanceRow) => Figure[]
}

/** Amounts other than 0 are red. */
const highlightIfOpen = (
  caption: string,
  value = 0,
  text: string | number = yuanAsSent(value),
): Figure => ({
  caption,
  text,
  color: value ? 'var(--red)' : undefined,
})

export const receivables: Balances = {
  clienttypes: [CLIENT_TYPE_CUSTOMER],
  totalFigures: ({ receivesumto = 0, prereceivesumto = 0 }) => [
    highlightIfOpen('应收款总额', receivesumto, receivesumto),
    highlightIfOpen('预收款总额', prereceivesumto, prereceivesumto),
  ],
  rowFigures: (row) => [
    {
      ...highlightIfOpen('当前余额:', row.balancesumto, `¥ ${quantity(row.balancesumto)}`),
      wide: true,
    },
    { ...highlightIfOpen('应收款金额:', row.receivesumto), isBelowCaption: true, isMain: true },
    { ...highlightIfOpen('预收款金额:', row.prereceivesumto), isBelowCaption: true },
  ],
}

export const payables: Balances = {
  clienttypes: [CLIENT_TYPE_PROVIDER],
  totalFigures: ({ payablesumto, prepayablesumto }) => [
    highlightIfOpen('应付款总额', payablesumto),
    highlightIfOpen('预付款总额', prepayablesumto),
  ],
  rowFigures: (row) => [
    { ...highlightIfOpen('应付款金额:', row.payablesumto), isBelowCaption: true, isMain: true },
    { ...highlightIfOpen('预付款金额:', row.prepayablesumto), isBelowCaption: true },
  ],
}
