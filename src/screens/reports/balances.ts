import { CLIENT_TYPE_CUSTOMER, CLIENT_TYPE_PROVIDER } from '@/core/constants'
import { quantity } from '@/core/filters'
import type { AccountBalanceRow, BalanceSums } from '@/server/contract'
import { formatUnroundedYuan, type Figure } from './figure'

/** What a list of balances shows: either the debts of customers, or the company's debts to its suppliers. */
export interface Balances {
  clienttypes: number[]
  totalFigures: (sums: Partial<BalanceSums>) => Figure[]
  rowFigures: (row: AccountBalanceRow) => Figure[]
}

/** Creates the figure for an amount, in red if the amount is not 0. By default, `text` is the amount in yuan. */
const createAmountFigure = (
  caption: string,
  value = 0,
  text: string | number = formatUnroundedYuan(value),
): Figure => ({
  caption,
  text,
  color: value ? 'var(--red)' : undefined,
})

export const receivables: Balances = {
  clienttypes: [CLIENT_TYPE_CUSTOMER],
  totalFigures: ({ receivesumto = 0, prereceivesumto = 0 }) => [
    createAmountFigure('应收款总额', receivesumto, receivesumto),
    createAmountFigure('预收款总额', prereceivesumto, prereceivesumto),
  ],
  rowFigures: (row) => [
    {
      ...createAmountFigure('当前余额:', row.balancesumto, `¥ ${quantity(row.balancesumto)}`),
      wide: true,
    },
    { ...createAmountFigure('应收款金额:', row.receivesumto), isBelowCaption: true, isMain: true },
    { ...createAmountFigure('预收款金额:', row.prereceivesumto), isBelowCaption: true },
  ],
}

export const payables: Balances = {
  clienttypes: [CLIENT_TYPE_PROVIDER],
  totalFigures: ({ payablesumto, prepayablesumto }) => [
    createAmountFigure('应付款总额', payablesumto),
    createAmountFigure('预付款总额', prepayablesumto),
  ],
  rowFigures: (row) => [
    { ...createAmountFigure('应付款金额:', row.payablesumto), isBelowCaption: true, isMain: true },
    { ...createAmountFigure('预付款金额:', row.prepayablesumto), isBelowCaption: true },
  ],
}
