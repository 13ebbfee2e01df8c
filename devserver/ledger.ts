import {
  BILL_STATE_OVER,
  KVS_BASICTYPE_WARE,
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_BUY_BACK,
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
} from '@/core/constants'
import type { Company } from './world'

export interface Bill {
  id: number
  billtype: number
  billstate: number
  number: string
  createtime: number
  client_id: number
  stock_id: number
  rows: { ware_id: number; quantity: number; price: number; sumto: number }[]
}

/** What has been posted; a draft moves nothing. */
const posted = ({ bills }: Company) =>
  bills.filter(({ billstate }) => billstate === BILL_STATE_OVER)

export const money = (value: number) => Math.round(value * 100) / 100

/** Whether the goods of a bill come in, go out, or stay where they are. */
const moves: Record<number, 1 | -1 | undefined> = {
  [KVS_BILLTYPE_BUY]: 1,
  [KVS_BILLTYPE_SALE_BACK]: 1,
  [KVS_BILLTYPE_SALE]: -1,
  [KVS_BILLTYPE_BUY_BACK]: -1,
}

/** What is in stock of each ware: everything that came in less everything that went out. */
export function stockOf(company: Company): Map<number, number> {
  const stock = new Map<number, number>()
  for (const { billtype, rows } of posted(company))
    for (const { ware_id, quantity } of rows)
      stock.set(ware_id, (stock.get(ware_id) ?? 0) + (moves[billtype] ?? 0) * quantity)
  return stock
}

export function stockTotals(company: Company) {
  const stock = stockOf(company)
  let [quantity, sumto] = [0, 0]
  for (const ware of company.records[KVS_BASICTYPE_WARE] ?? []) {
    const held = stock.get(ware.id) ?? 0
    quantity += held
    sumto += held * Number(ware.buyprice)
  }
  return { quantity: money(quantity), sumto: money(sumto) }
}

/** What bills of a type, less their returns, came to between two moments. */
export function totals(company: Company, billtype: number, from: number, to = Infinity) {
  const back = { [KVS_BILLTYPE_SALE]: KVS_BILLTYPE_SALE_BACK }[billtype]
  let [cnt, quantity, sumto] = [0, 0, 0]
  for (const bill of posted(company)) {
    if (bill.createtime < from || bill.createtime >= to) continue
    if (bill.billtype !== billtype && bill.billtype !== back) continue
    const sign = bill.billtype === back ? -1 : 1
    if (sign > 0) cnt++
    for (const row of bill.rows) {
      quantity += sign * row.quantity
      sumto += sign * row.sumto
    }
  }
  return { cnt, quantity: money(quantity), sumto: money(sumto) }
}

export const DAY = 86400
export const startOfToday = () => new Date().setHours(0, 0, 0, 0) / 1000

/** The same day by day, for the last days up to today. */
export const dailyTotals = (company: Company, billtype: number, days = 7) =>
  Array.from({ length: days }, (_, place) => {
    const date = startOfToday() - (days - 1 - place) * DAY
    return { date, ...totals(company, billtype, date, date + DAY) }
  })
