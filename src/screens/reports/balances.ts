import { CLIENT_TYPE_CUSTOMER, CLIENT_TYPE_PROVIDER } from '@/core/constants'
import { quantity } from '@/core/filters'
import type { AccountBalanceRow, BalanceSums } from '@/server/contract'
import { alignedYuan, type Figure } from './figure'

/** What partners of one kind owe, or are owed. */
export interface Balances {
  clienttypes: number[]
  totals: (sums: Partial<BalanceSums>) => Figure[]
  lines: (row: AccountBalanceRow) => Figure[]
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
  totals: ({ receivesumto = 0, prereceivesumto = 0 }) => [
    highlightIfOpen('应收款总额', receivesumto, receivesumto),
    highlightIfOpen('预收款总额', prereceivesumto, prereceivesumto),
  ],
  lines: (row) => [
    {
      ...highlightIfOpen('当前余额:', row.balancesumto, `¥ ${quantity(row.balancesumto)}`),
      wide: true,
    },
    { ...highlightIfOpen('应收款金额:', row.receivesumto), under: true, main: true },
    { ...highlightIfOpen('预收款金额:', row.prereceivesumto), under: true },
  ],
}

export const payables: Balances = {
  clienttypes: [CLIENT_TYPE_PROVIDER],
  totals: ({ payablesumto, prepayablesumto }) => [
    highlightIfOpen('应付款总额', payablesumto),
    highlightIfOpen('预付款总额', prepayablesumto),
  ],
  lines: (row) => [
    { ...highlightIfOpen('应付款金额:', row.payablesumto), under: true, main: true },
    { ...highlightIfOpen('预付款金额:', row.prepayablesumto), under: true },
  ],
}
