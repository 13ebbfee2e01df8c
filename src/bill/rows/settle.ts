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

/** The bills whose settlement takes away from what a receipt brings in. */
const subtractedBillTypes = [
  PLQ_BACK_BILLTYPE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_EXPENSE,
]

function isNegative(billtype: number, { express, settle_billtype = 0 }: SettleRow) {
  if (billtype === KVS_BILLTYPE_PAY) return !express && settle_billtype === KVS_BILLTYPE_BUY_BACK
  return (
    billtype === KVS_BILLTYPE_GATHER && (!!express || subtractedBillTypes.includes(settle_billtype))
  )
}

const amountFields = ['billsumto', 'paysumto', 'balancesumto', 'sumto'] as const

/** Settled bills with the sign that they have on a bill; done twice it gives the list as it was. */
export const initSettle = (billtype: number, rows: SettleRow[] = []): SettleRow[] =>
  rows.map((row) => {
    if (!isNegative(billtype, row)) return row
    const negatedAmounts = amountFields
      .filter((name) => row[name])
      .map((name) => [name, -row[name]!])
    return { ...row, ...Object.fromEntries(negatedAmounts) }
  })
