import { getBillName } from '@/trade'
import { S2F } from '@/core/comDriver'
import type { Report, ReportRow } from './contract'

/** `part / whole`, or 0 if `whole` is 0. */
export const divideOrZero = (part: unknown, whole: unknown) =>
  S2F(whole) ? S2F(part) / S2F(whole) : 0

/** Creates a function that adds the balance after each row (`leftsumto`). `change` returns the change by one row. */
export function createBalanceFiller(change: (row: ReportRow) => number) {
  return ({ init, detail = [] }: Report) => {
    let balance = S2F(init?.pagesumto)
    for (const row of detail) {
      balance += change(row)
      row.leftsumto = balance
    }
  }
}
const fillBalance = createBalanceFiller(({ addsumto, decsumto }) => S2F(addsumto) - S2F(decsumto))

export function completeCustomerAccount(report: Report) {
  fillBalance(report)
  for (const row of report.detail ?? []) row.billtypename = getBillName(row.billtype)
}

const signedFields = ['quantity', 'costsumto', 'sumto', 'discountsumto', 'taxation', 'taxsumto']

/** Multiplies all figures of a row by `sign`. The server sends sales as negative figures, as the goods leave the store. */
export function applySign(row: ReportRow, sign: 1 | -1) {
  for (const name of signedFields) row[name] = sign * S2F(row[name]) || 0
}

/** Adds the profit of a row and, if the totals are known, its share of them in percent. */
export function addGain(row: ReportRow, foot?: ReportRow) {
  row.gainsumto = S2F(row.discountsumto) - S2F(row.costsumto)
  if (!foot) return
  row.gainsumtoper = 100 * divideOrZero(row.gainsumto, foot.gainsumto)
  row.discountsumtoper = 100 * divideOrZero(row.discountsumto, foot.discountsumto)
}
