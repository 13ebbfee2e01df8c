import type { WareDetail } from '@/server/contract'
import type { Company } from '../world'
import { goodsRowsOf, isPosted, bookingRules, baseQuantity, type Bill } from './bill'
import { money } from './money'

/** Identifies goods in stock by ware, SKU, store, position and batch. */
export interface StockPlace {
  ware_id: number
  prop_value_id: string
  stock_id: number
  position_id: number
  batch_id: string
}

/** A quantity in base units that came to a place, or left it if below 0. */
export interface StockMove extends StockPlace {
  quantity: number
  /** The bill row that moved the goods. It also has the data of their batch. */
  row: WareDetail
}

function movesOf(bill: Bill, ware_id?: number): StockMove[] {
  const stockSign = bookingRules[bill.billtype]?.stockSign
  if (stockSign === undefined) return []
  const rows = goodsRowsOf(bill).filter((row) => !ware_id || row.ware_id === ware_id)
  return rows.flatMap((row) => {
    const { ware_id, prop_value_id, batch_id } = row
    const move = (sign: number, stock_id: number, position_id: number): StockMove => {
      const quantity = sign * baseQuantity(row)
      return { ware_id, prop_value_id, batch_id, stock_id, position_id, quantity, row }
    }
    return [
      ...(stockSign <= 0 ? [move(-1, row.stock_out_id, row.position_out_id)] : []),
      ...(stockSign >= 0 ? [move(1, row.stock_in_id, row.position_in_id)] : []),
    ]
  })
}

/** All stock movements of posted bills at a place. A field that is absent or 0 matches everything. */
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

/**
 * Adds up movements with equal values in the given fields. The result has one entry for each combination, with
 * its stock as `quantity`.
 */
export function sumMovesBy(moves: StockMove[], ...fields: (keyof StockPlace)[]): StockMove[] {
  const sums = new Map<string, StockMove>()
  for (const move of moves) {
    const key = fields.map((field) => move[field]).join('|')
    const quantity = money((sums.get(key)?.quantity ?? 0) + move.quantity)
    sums.set(key, { ...move, quantity })
  }
  return [...sums.values()]
}

export const quantityAt = (company: Company, place: Partial<StockPlace>) =>
  money(movesAt(company, place).reduce((sum, { quantity }) => sum + quantity, 0))

/** The stock of each ware in base units, by its id. */
export const stockByWare = (
  company: Company,
  place: Partial<StockPlace> = {},
): Map<number, number> =>
  new Map(
    sumMovesBy(movesAt(company, place), 'ware_id').map((held) => [held.ware_id, held.quantity]),
  )

/**
 * The moving average cost of one base unit of each ware. Incoming goods change the average, outgoing goods do
 * not. Relies on `bills` being in the order of posting.
 */
export function averageCosts({ bills }: Company): Map<number, number> {
  const averages = new Map<number, { quantity: number; cost: number }>()
  for (const bill of bills.filter(isPosted)) {
    const { stockSign } = bookingRules[bill.billtype] ?? {}
    for (const row of stockSign ? goodsRowsOf(bill) : []) {
      const { costsumto = 0 } = row
      const initial = { quantity: 0, cost: costsumto / baseQuantity(row) }
      const { quantity, cost } = averages.get(row.ware_id) ?? initial
      const newQuantity = quantity + stockSign! * baseQuantity(row)
      const value = Math.max(quantity, 0) * cost + costsumto
      const average = stockSign! > 0 ? value / (Math.max(quantity, 0) + baseQuantity(row)) : cost
      averages.set(row.ware_id, { quantity: newQuantity, cost: average })
    }
  }
  return new Map([...averages].map(([ware_id, { cost }]) => [ware_id, cost]))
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
