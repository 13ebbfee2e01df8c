import * as c from '@/core/constants'
import type { SettleRow } from '@/server/contract'
import type { Company } from '../world'
import { isPosted, type Bill } from './bill'
import { money } from './money'

/** What has been paid for a bill: with it, and by receipts and payments since. */
const paidAmount = ({ bills }: Company, { id, paysumto }: Pick<Bill, 'id' | 'paysumto'>) =>
  money(
    bills
      .filter(isPosted)
      .flatMap((bill) => bill.settle)
      .filter(({ settle_bill_id }) => settle_bill_id === id)
      .reduce((sum, { sumto }) => sum + sumto, paysumto),
  )

/** How far a bill is paid. */
export function paymentStatus(company: Company, bill: Pick<Bill, 'id' | 'billsumto' | 'paysumto'>) {
  const paysumto = paidAmount(company, bill)
  const balancesumto = money(bill.billsumto - paysumto)
  const paystate =
    balancesumto <= 0 ? c.PAY_STATE_ALL_PAY : paysumto ? c.PAY_STATE_PART_PAY : c.PAY_STATE_NO_PAY
  return { paysumto, balancesumto, paystate }
}

/** What a receipt or payment settles, with what was due on each of those bills and what is left of it. */
export function settledRows(company: Company, { settle }: Bill): SettleRow[] {
  return settle.map((row) => {
    const settled = company.bills.find(({ id }) => id === row.settle_bill_id)
    if (!settled) return row
    const { billsumto, createtime } = settled
    const { paysumto, balancesumto } = paymentStatus(company, settled)
    return { ...row, billsumto, paysumto, balancesumto, createtime }
  })
}
