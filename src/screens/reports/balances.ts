import { CLIENT_TYPE_CUSTOMER, CLIENT_TYPE_PROVIDER } from '@/core/constants'
import { quantity } from '@/core/filters'
import type { AccountBalanceRow, BalanceSums } from '@/server/contract'
import { yuanAsSent, type Figure } from './figure'

/** What partners of one kind owe, or are owed. */
export interface Balances {
  clienttypes: number[]
  totals: (sums: Partial<BalanceSums>) => Figure[]
  lines: (row: AccountBalanceRow) => Figure[]
}

/** Something open stands out. */
const figure = (caption: string, value = 0, text: string | number = yuanAsSent(value)): Figure => ({
  caption,
  text,
  color: value ? 'var(--red)' : undefined,
})

export const receivables: Balances = {
  clienttypes: [CLIENT_TYPE_CUSTOMER],
  totals: ({ receivesumto = 0, prereceivesumto = 0 }) => [
    figure('应收款总额', receivesumto, receivesumto),
    figure('预收款总额', prereceivesumto, prereceivesumto),
  ],
  lines: (row) => [
    { ...figure('当前余额:', row.balancesumto, `¥ ${quantity(row.balancesumto)}`), wide: true },
    { ...figure('应收款金额:', row.receivesumto), under: true, main: true },
    { ...figure('预收款金额:', row.prereceivesumto), under: true },
  ],
}

export const payables: Balances = {
  clienttypes: [CLIENT_TYPE_PROVIDER],
  totals: ({ payablesumto, prepayablesumto }) => [
    figure('应付款总额', payablesumto),
    figure('预付款总额', prepayablesumto),
  ],
  lines: (row) => [
    { ...figure('应付款金额:', row.payablesumto), under: true, main: true },
    { ...figure('预付款金额:', row.prepayablesumto), under: true },
  ],
}
