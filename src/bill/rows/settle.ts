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
 * Bills by which the company owes money to a customer. Settled together with sales, they reduce what the customer pays.
 */
const subtractedBillTypes = [
  PLQ_BACK_BILLTYPE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_EXPENSE,
]

/**
 * Whether a row is subtracted from the total of a payment or receipt. For example, a returned purchase reduces what the
 * company pays.
 */
function isSubtractedFromTotal(billtype: number, { express, settle_billtype = 0 }: SettleRow) {
  const isFreight = !!express
  const isReturnedPurchase = settle_billtype === KVS_BILLTYPE_BUY_BACK
  switch (billtype) {
    case KVS_BILLTYPE_PAY:
      return isReturnedPurchase && !isFreight
    case KVS_BILLTYPE_GATHER:
      return isFreight || subtractedBillTypes.includes(settle_billtype)
    default:
      return false
  }
}

const amountFields = ['billsumto', 'paysumto', 'balancesumto', 'sumto'] as const

function negateAmounts(row: SettleRow): SettleRow {
  const negated = { ...row }
  for (const field of amountFields) {
    if (row[field]) negated[field] = -row[field]
  }
  return negated
}

/**
 * Changes the sign of the rows that are subtracted from the total. Their amounts are negative in the client, but
 * positive on the server. So this function is called both after loading and before saving.
 */
export const initSettle = (billtype: number, rows: SettleRow[] = []): SettleRow[] =>
  rows.map((row) => (isSubtractedFromTotal(billtype, row) ? negateAmounts(row) : row))
