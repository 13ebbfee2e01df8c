import type { CheckRowKey, CheckRow, WareDetail } from '@/server/contract'
import { money } from './money'
import type { StockMove } from './stock'

const totalQuantity = (moves: StockMove[]) =>
  money(moves.reduce((sum, { quantity }) => sum + quantity, 0))

/**
 * Returns a test whether a stock movement belongs to a counted row. A row without SKU or position includes all
 * of them.
 */
const coversPlace = (row: CheckRowKey) => (move: StockMove) =>
  move.ware_id === row.ware_id &&
  move.stock_id === row.stock_id &&
  (!row.prop_value_id || move.prop_value_id === row.prop_value_id) &&
  (!row.position_id || move.position_id === row.position_id)

const precision = ({ prop_value_id, position_id }: CheckRowKey) =>
  (prop_value_id ? 2 : 0) + (position_id ? 1 : 0)

/**
 * The booked stock that a row has counted: one entry per position and batch, the first to expire first. If
 * other rows count some of these goods more precisely (by SKU or position), that stock belongs to them.
 */
export function bookedStock(
  stock: StockMove[],
  row: CheckRowKey,
  rows: CheckRowKey[],
): StockMove[] {
  const morePrecise = rows
    .filter((other) => other.ware_id === row.ware_id && precision(other) > precision(row))
    .map(coversPlace)
  return stock
    .filter(coversPlace(row))
    .filter((move) => !morePrecise.some((isCounted) => isCounted(move)))
    .sort((a, b) => a.row.expiredate - b.row.expiredate)
}

export const bookedQuantity = (stock: StockMove[], row: CheckRowKey, rows: CheckRowKey[]) =>
  totalQuantity(bookedStock(stock, row, rows))

type Batch = Pick<
  WareDetail,
  'batch_id' | 'blocknumber' | 'productdate' | 'expiredate' | 'provider_id'
>

/** Goods that the count found in addition to the books, or that are missing if the quantity is below 0. */
export interface Difference extends Pick<CheckRowKey, 'prop_value_id' | 'position_id'> {
  batch: Batch
  quantity: number
}

const batchFields = (from: Partial<Batch>, batch_id = ''): Batch => {
  const { blocknumber = '', productdate = 0, expiredate = 0, provider_id = 0 } = from
  return { batch_id, blocknumber, productdate, expiredate, provider_id }
}

/**
 * Compares a counted row with the books. Goods counted without their batch are compared with all batches that
 * the row does not list.
 */
export function findDifferences(stock: StockMove[], row: CheckRow, rows: CheckRow[]): Difference[] {
  const found: Difference[] = []

  const compare = (booked: StockMove[], counted: number, batch: Partial<Batch> = {}) => {
    let surplus = money(counted - totalQuantity(booked))
    if (surplus > 0) {
      const place = booked.at(-1)
      const { prop_value_id, position_id } = place ?? row
      const known = place ? batchFields(place.row, place.batch_id) : batchFields(batch)
      found.push({ prop_value_id, position_id, batch: known, quantity: surplus })
    }
    for (const { prop_value_id, position_id, batch_id, quantity, row: known } of booked) {
      const missing = Math.min(quantity, -surplus)
      if (missing <= 0) continue
      found.push({
        prop_value_id,
        position_id,
        batch: batchFields(known, batch_id),
        quantity: -missing,
      })
      surplus = money(surplus + missing)
    }
  }

  let uncounted = bookedStock(stock, row, rows)
  let remaining = Number(row.quantity)
  for (const batch of row.batch) {
    const isSameBatch = ({ row: known }: StockMove) =>
      known.blocknumber === (batch.blocknumber ?? '') &&
      (!batch.productdate || known.productdate === batch.productdate)
    const quantity = Number(batch.quantity) || 0
    compare(uncounted.filter(isSameBatch), quantity, batch)
    uncounted = uncounted.filter((move) => !isSameBatch(move))
    remaining = money(remaining - quantity)
  }
  compare(uncounted, Math.max(remaining, 0))
  return found
}
