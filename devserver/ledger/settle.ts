import type { SettleRow } from '@/server/contract'
import type { Company } from '../world'
import { isPosted, type Bill } from './bill'
import { money } from './money'

/** What has been paid for a bill: with it, and by receipts and payments since. */
export const paidFor = ({ bills }: Company, { id, paysumto }: Bill) =>
  money(
    bills
      .filter(isPosted)
      .flatMap((bill) => bill.settle)
      .filter(({ settle_bill_id }) => settle_bill_id === id)
      .reduce((sum, { sumto }) => sum + sumto, paysumto),
  )

/** What a receipt or payment settles, with what was due on each of those bills and what is left of it. */
export function settledRows(company: Company, { settle }: Bill): SettleRow[] {
  return settle.map((row) => {
    const settled = company.bills.find(({ id }) => id === row.settle_bill_id)
    if (!settled) return row
    const { billsumto, createtime } = settled
    const paysumto = paidFor(company, settled)
    return { ...row, billsumto, paysumto, balancesumto: money(billsumto - paysumto), createtime }
  })
}
