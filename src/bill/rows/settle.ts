import {
  KVS_BILLTYPE_BUY_BACK,
  KVS_BILLTYPE_EXPENSE,
  KVS_BILLTYPE_GATHER,
  KVS_BILLTYPE_PAY,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_SALE_BACK,
  PLQ_BACK_BILLTYPE,
} from '@/core/constants'
import type { SettleRow } from '@/server/contract'

/**
 * Bills for which the company owes money to a customer. If they are settled together with sales, they reduce the amount
 * that the customer pays.
 */
const subtractedBillTypes = [
  PLQ_BACK_BILLTYPE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_EXPENSE,
]

/** Whether a settled bill reduces the total. Freight increases what the company pays and reduces what it receives. */
function isSubtractedFromTotal(billtype: number, { express, settle_billtype = 0 }: SettleRow) {
  const isFreight = !!express
  switch (billtype) {
    case KVS_BILLTYPE_PAY:
      return !isFreight && settle_billtype === KVS_BILLTYPE_BUY_BACK
    case KVS_BILLTYPE_GATHER:
      return isFreight || subtractedBillTypes.includes(settle_billtype)
    default:
      return false
  }
}

const amountFields = ['billsumto', 'paysumto', 'balancesumto', 'sumto'] as const

/**
 * Changes the sign of the amounts that are subtracted from the total, for example those of a returned sale. They are
 * negative on this bill, but positive on the server. Calling this function twice returns the original amounts.
 */
export const initSettle = (billtype: number, rows: SettleRow[] = []): SettleRow[] =>
  rows.map((row) => {
    if (!isSubtractedFromTotal(billtype, row)) return row
    const negated = { ...row }
    for (const field of amountFields) if (row[field]) negated[field] = -row[field]
    return negated
  })
