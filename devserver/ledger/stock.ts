import type { WareDetail } from '@/server/contract'
import type { Company } from '../world'
import { goodsRowsOf, isPosted, bookingRules, baseQuantity, type Bill } from './bill'
import { money } from './money'

/** What can be told apart in stock. */
export interface StockPlace {
  ware_id: number
  prop_value_id: string
  stock_id: number
  position_id: number
  batch_id: string
}

/** So many base units that came to a place, or left it. */
export interface StockMove extends StockPlace {
  quantity: number
  /** The row that moved them; it tells of their batch. */
  row: WareDetail
}

function movesOf(bill: Bill, ware_id?: number): StockMove[] {
  const goods = bookingRules[bill.billtype]?.stockSign
  if (goods === undefined) return []
  const rows = goodsRowsOf(bill).filter((row) => !ware_id || row.ware_id === ware_id)
  return rows.flatMap((row) => {
    const { ware_id, prop_value_id, batch_id } = row
    const move = (sign: number, stock_id: number, position_id: number): StockMove => {
      const quantity = sign * baseQuantity(row)
      return { ware_id, prop_value_id, batch_id, stock_id, position_id, quantity, row }
    }
    return [
      ...(goods <= 0 ? [move(-1, row.stock_out_id, row.position_out_id)] : []),
      ...(goods >= 0 ? [move(1, row.stock_in_id, row.position_in_id)] : []),
    ]
  })
}

/** All that has moved at a place; what is left open of it, or 0, stands for any. */
export function movesAt({ bills }: Company, place: Partial<StockPlace> = {}): StockMove[] {
  const criteria = Object.entries(place).filter(([, value]) => value) as [
    keyof StockPlace,
    unknown,
  ][]
  return bills
    .filter(isPosted)
    .flatMap((bill) => movesOf(bill, place.ware_id))
    .filter((move) => criteria.every(([field, value]) => move[field] === value))
}

/** What is in stock, a row for each difference in the fields named. */
export function sumMovesBy(moves: StockMove[], ...fields: (keyof StockPlace)[]): StockMove[] {
  const held = new Map<string, StockMove>()
  for (const move of moves) {
    const key = fields.map((field) => move[field]).join('|')
    const quantity = money((held.get(key)?.quantity ?? 0) + move.quantity)
    held.set(key, { ...move, quantity })
  }
  return [...held.values()]
}

export const quantityAt = (company: Company, place: Partial<StockPlace>) =>
  money(movesAt(company, place).reduce((sum, { quantity }) => sum + quantity, 0))

/** What is in stock of each ware. */
export const stockByWare = (
  company: Company,
  place: Partial<StockPlace> = {},
): Map<number, number> =>
  new Map(
    sumMovesBy(movesAt(company, place), 'ware_id').map((held) => [held.ware_id, held.quantity]),
  )

/**
 * The moving average cost of one base unit of each ware: what comes in mixes with what is there, what goes
 * out takes the average along. The bills of a company stand in the order in which they were posted.
 */
export function averageCosts({ bills }: Company): Map<number, number> {
  const held = new Map<number, { quantity: number; cost: number }>()
  for (const bill of bills.filter(isPosted)) {
    const { stockSign: goods } = bookingRules[bill.billtype] ?? {}
    for (const row of goods ? goodsRowsOf(bill) : []) {
      const { costsumto = 0 } = row
      const first = { quantity: 0, cost: costsumto / baseQuantity(row) }
      const { quantity, cost } = held.get(row.ware_id) ?? first
      const left = quantity + goods! * baseQuantity(row)
      const value = Math.max(quantity, 0) * cost + costsumto
      const average = goods! > 0 ? value / (Math.max(quantity, 0) + baseQuantity(row)) : cost
      held.set(row.ware_id, { quantity: left, cost: average })
    }
  }
  return new Map([...held].map(([ware_id, { cost }]) => [ware_id, cost]))
}

export function stockTotals(company: Company) {
  const costs = averageCosts(company)
  let [quantity, sumto] = [0, 0]
  for (const [ware_id, held] of stockByWare(company)) {
    quantity += held
    sumto += held * (costs.get(ware_id) ?? 0)
  }
  return { quantity: money(quantity), sumto: money(sumto) }
}
