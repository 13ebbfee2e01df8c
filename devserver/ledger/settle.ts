import type { SettleRow } from '@/server/contract'
import type { Company } from '../world'
import { isPosted, type Bill } from './bill'
import { money } from './money'

/** What a receipt or payment settles, with what was due on each of those bills and what is left of it. */
export function settledRows({ bills }: Company, { settle }: Bill): SettleRow[] {
  const posted = bills.filter(isPosted).flatMap((bill) => bill.settle)
  return settle.map((row) => {
    const settled = bills.find(({ id }) => id === row.settle_bill_id)
    if (!settled) return row
    const { billsumto, createtime } = settled
    const paid = posted.filter(({ settle_bill_id }) => settle_bill_id === settled.id)
    const paysumto = money(paid.reduce((sum, { sumto }) => sum + sumto, settled.paysumto))
    return { ...row, billsumto, paysumto, balancesumto: money(billsumto - paysumto), createtime }
  })
}
