import * as c from '@/core/constants'
import type { SettleRow } from '@/server/contract'
import type { Company } from '../world'
import { isPosted, type Bill } from './bill'
import { money } from './money'

/** The amount paid for a bill, with the bill itself and by later receipts and payments. */
const paidAmount = ({ bills }: Company, { id, paysumto }: Pick<Bill, 'id' | 'paysumto'>) =>
  money(
    bills
      .filter(isPosted)
      .flatMap((bill) => bill.settle)
      .filter(({ settle_bill_id }) => settle_bill_id === id)
      .reduce((sum, { sumto }) => sum + sumto, paysumto),
  )

/** The paid and the unpaid amount of a bill, and its pay state. */
export function paymentStatus(company: Company, bill: Pick<Bill, 'id' | 'billsumto' | 'paysumto'>) {
  const paysumto = paidAmount(company, bill)
  const balancesumto = money(bill.billsumto - paysumto)
  const paystate =
    balancesumto <= 0 ? c.PAY_STATE_ALL_PAY : paysumto ? c.PAY_STATE_PART_PAY : c.PAY_STATE_NO_PAY
  return { paysumto, balancesumto, paystate }
}

/** The rows of a receipt or payment, each with the total of the settled bill and what is paid and unpaid of it. */
export function settledRows(company: Company, { settle }: Bill): SettleRow[] {
  return settle.map((row) => {
    const settled = company.bills.find(({ id }) => id === row.settle_bill_id)
    if (!settled) return row
    const { billsumto, createtime } = settled
    const { paysumto, balancesumto } = paymentStatus(company, settled)
    return { ...row, billsumto, paysumto, balancesumto, createtime }
  })
}
