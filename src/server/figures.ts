import { getBillName } from '@/trade'
import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_PRICE } from '@/core/constants'
import type { Report, ReportRow } from './contract'

export const divideOrZero = (part: unknown, whole: unknown) =>
  S2F(whole) ? S2F(part) / S2F(whole) : 0

export const unitPrice = (sumto: unknown, quantity: unknown) =>
  F2F(divideOrZero(sumto, quantity), DECIMAL_PRICE)

/** Adds the running balance to each row, as `leftsumto`. `changeOf` returns by how much a row changes the balance. */
export function addRunningBalance(
  { init, detail = [] }: Report,
  changeOf: (row: ReportRow) => number,
) {
  let balance = S2F(init?.pagesumto)
  for (const row of detail) {
    balance += changeOf(row)
    row.leftsumto = balance
  }
}

export function addBalanceAndBillNames(report: Report) {
  addRunningBalance(report, ({ addsumto, decsumto }) => S2F(addsumto) - S2F(decsumto))
  for (const row of report.detail ?? []) row.billtypename = getBillName(row.billtype)
}

const signedFields = ['quantity', 'costsumto', 'sumto', 'discountsumto', 'taxation', 'taxsumto']

/** Returns 0 instead of -0, which is falsy. */
const withoutNegativeZero = (figure: number) => figure || 0

/**
 * Multiplies all figures of a row by `sign`. The server sends sales as negative figures, because the goods leave the
 * store. With the sign -1 they become positive.
 */
export function applySign(row: ReportRow, sign: 1 | -1) {
  for (const name of signedFields) row[name] = withoutNegativeZero(sign * S2F(row[name]))
}

function addProfit(row: ReportRow) {
  row.gainsumto = S2F(row.discountsumto) - S2F(row.costsumto)
}

export function totalsWithProfit(report: Report, sign: 1 | -1): ReportRow {
  if (report.foot) {
    applySign(report.foot, sign)
    addProfit(report.foot)
  }
  report.foot ??= {}
  return report.foot
}

/** Sets the row's profit, and its percentages of the total profit and total turnover. */
export function addProfitAndShares(row: ReportRow, totals: ReportRow) {
  addProfit(row)
  row.gainsumtoper = 100 * divideOrZero(row.gainsumto, totals.gainsumto)
  row.discountsumtoper = 100 * divideOrZero(row.discountsumto, totals.discountsumto)
}
