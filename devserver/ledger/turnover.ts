import {
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_BUY_BACK,
  KVS_BILLTYPE_RETAIL,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  PLQ_BACK_BILLTYPE,
  PLQ_ORDER_BILLTYPE,
  PLQ_OUT_BILLTYPE,
} from '@/core/constants'
import type { Company } from '../world'
import { goodsRowsOf, isPosted, baseQuantity } from './bill'
import { money } from './money'

/** The bill types that count as sales, purchases and orders, and the returns that are subtracted. */
const turnovers = {
  sale: {
    adds: [KVS_BILLTYPE_SALE, KVS_BILLTYPE_RETAIL, PLQ_OUT_BILLTYPE],
    takes: [KVS_BILLTYPE_SALE_BACK, KVS_BILLTYPE_RETAIL_BACK, PLQ_BACK_BILLTYPE],
  },
  buy: { adds: [KVS_BILLTYPE_BUY], takes: [KVS_BILLTYPE_BUY_BACK] },
  order: { adds: [PLQ_ORDER_BILLTYPE], takes: [] as number[] },
}

export type Turnover = keyof typeof turnovers

export const DAY = 86400
export const now = () => Math.floor(Date.now() / 1000)
export const startOfToday = () => new Date().setHours(0, 0, 0, 0) / 1000

/** The goods rows of a turnover between two times. `sign` is -1 for returned goods. */
export function turnoverRows({ bills }: Company, kind: Turnover, from: number, to = Infinity) {
  const { adds, takes } = turnovers[kind]
  return bills
    .filter(({ createtime }) => createtime >= from && createtime < to)
    .filter((bill) => isPosted(bill) && [...adds, ...takes].includes(bill.billtype))
    .flatMap((bill) => {
      const sign = takes.includes(bill.billtype) ? -1 : 1
      return goodsRowsOf(bill).map((row) => ({ bill, row, sign }))
    })
}

export type TurnoverRow = ReturnType<typeof turnoverRows>[number]

/**
 * Adds up turnover rows, after discount and before tax. Returns are subtracted, but do not count as bills in
 * `cnt`.
 */
export function sumTurnover(rows: TurnoverRow[]) {
  const sum = (of: (row: TurnoverRow['row']) => number) =>
    money(rows.reduce((total, { row, sign }) => total + sign * of(row), 0))
  return {
    cnt: new Set(rows.filter(({ sign }) => sign > 0).map(({ bill }) => bill.id)).size,
    quantity: sum(baseQuantity),
    sumto: sum(({ discountsumto }) => discountsumto),
    costsumto: sum(({ costsumto = 0 }) => costsumto),
  }
}

/** The turnover from a time on. Without `to`, it ends with today, as bills may have a date in the future. */
export const turnoverSince = (
  company: Company,
  kind: Turnover,
  from: number,
  to = startOfToday() + DAY,
) => sumTurnover(turnoverRows(company, kind, from, to))

/** The turnover of each of the last days, including today. */
export const dailyTurnover = (company: Company, kind: Turnover, days = 7) =>
  Array.from({ length: days }, (_, place) => {
    const date = startOfToday() - (days - 1 - place) * DAY
    return { date, ...turnoverSince(company, kind, date, date + DAY) }
  })
