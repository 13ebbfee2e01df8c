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
  /** The bill row that moved the goods. */
  row: WareDetail
}

function movesOf(bill: Bill, ware_id?: number): StockMove[] {
  const stockSign = bookingRules[bill.billtype]?.stockSign
  if (stockSign === undefined) return []
  const moves: StockMove[] = []
  for (const row of goodsRowsOf(bill)) {
    if (ware_id && row.ware_id !== ware_id) continue
    const { prop_value_id, batch_id } = row
    const goods = { ware_id: row.ware_id, prop_value_id, batch_id, row }
    const source = { stock_id: row.stock_out_id, position_id: row.position_out_id }
    const target = { stock_id: row.stock_in_id, position_id: row.position_in_id }
    const quantity = baseQuantity(row)
    if (stockSign <= 0) moves.push({ ...goods, ...source, quantity: -quantity })
    if (stockSign >= 0) moves.push({ ...goods, ...target, quantity })
  }
  return moves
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
    sumMovesBy(movesAt(company, place), 'ware_id').map((move) => [move.ware_id, move.quantity]),
  )

/**
 * The moving average cost of one base unit of each ware. Incoming goods change the average, outgoing goods do
 * not. Relies on `bills` being in the order of posting.
 */
export function averageCosts({ bills }: Company): Map<number, number> {
  const quantities = new Map<number, number>()
  const costs = new Map<number, number>()
  for (const bill of bills.filter(isPosted)) {
    const stockSign = bookingRules[bill.billtype]?.stockSign
    if (!stockSign) continue
    for (const row of goodsRowsOf(bill)) {
      const { ware_id, costsumto = 0 } = row
      const moved = baseQuantity(row)
      const before = quantities.get(ware_id) ?? 0
      const cost = costs.get(ware_id) ?? costsumto / moved
      // Negative stock has no cost that could be mixed in.
      const inStock = Math.max(before, 0)
      const isIncoming = stockSign > 0
      costs.set(ware_id, isIncoming ? (inStock * cost + costsumto) / (inStock + moved) : cost)
      quantities.set(ware_id, before + stockSign * moved)
    }
  }
  return costs
}

export function stockTotals(company: Company) {
  const costs = averageCosts(company)
  let [quantity, sumto] = [0, 0]
  for (const [ware_id, inStock] of stockByWare(company)) {
    quantity += inStock
    sumto += inStock * (costs.get(ware_id) ?? 0)
  }
  return { quantity: money(quantity), sumto: money(sumto) }
}
