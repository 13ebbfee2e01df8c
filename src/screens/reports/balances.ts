import { CLIENT_TYPE_CUSTOMER, CLIENT_TYPE_PROVIDER } from '@/core/constants'
import { quantity } from '@/core/filters'
import type { AccountBalanceRow, BalanceSums } from '@/server/contract'
import { alignedYuan, type Figure } from './figure'

/** What partners of one kind owe, or are owed. */
export interface Balances {
  clienttypes: number[]
  totalFigures: (sums: Partial<BalanceSums>) => Figure[]
  rowFigures: (row: AccountBalanceRow) => Figure[]
}

/** Something open stands out. */
const highlightIfOpen = (
  caption: string,
  value = 0,
  text: string | number = alignedYuan(value),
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
