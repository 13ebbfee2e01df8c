import { getBillName } from '@/trade'
import { S2F } from '@/core/comDriver'
import type { Report, ReportRow } from './contract'

/** One figure for each of another; 0 for each of nothing. */
export const divideOrZero = (part: unknown, whole: unknown) =>
  S2F(whole) ? S2F(part) / S2F(whole) : 0

/** What is left after each row, from the balance that the page starts with. */
export const createBalanceFiller =
  (change: (row: ReportRow) => number) =>
  ({ init, detail = [] }: Report) => {
    let left = S2F(init?.pagesumto)
    for (const row of detail) row.leftsumto = left += change(row)
  }
const fillBalance = createBalanceFiller(({ addsumto, decsumto }) => S2F(addsumto) - S2F(decsumto))

export function fillCustomerBalance(report: Report) {
  fillBalance(report)
  for (const row of report.detail ?? []) row.billtypename = getBillName(row.billtype)
}

const signedFields = ['quantity', 'costsumto', 'sumto', 'discountsumto', 'taxation', 'taxsumto']

/** Sales leave the store and come with a minus; they are shown as they were sold. */
export function applySign(row: ReportRow, sign: 1 | -1) {
  for (const name of signedFields) row[name] = sign * S2F(row[name]) || 0
}

/** What was earned, and with the totals at hand the row's part of them in percent. */
export function addGain(row: ReportRow, foot?: ReportRow) {
  row.gainsumto = S2F(row.discountsumto) - S2F(row.costsumto)
  if (!foot) return
  row.gainsumtoper = 100 * divideOrZero(row.gainsumto, foot.gainsumto)
  row.discountsumtoper = 100 * divideOrZero(row.discountsumto, foot.discountsumto)
}
