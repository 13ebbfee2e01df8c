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
 * The booked stock that a row has counted: one entry per SKU, position and batch, the first to expire first.
 * If other rows count some of these goods more precisely (by SKU or position), that stock belongs to them.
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
  const differences: Difference[] = []
  let uncounted = bookedStock(stock, row, rows)
  let remaining = Number(row.quantity)
  for (const batch of row.batch) {
    const isSameBatch = (move: StockMove) =>
      move.row.blocknumber === (batch.blocknumber ?? '') &&
      (!batch.productdate || move.row.productdate === batch.productdate)
    const quantity = Number(batch.quantity) || 0
    differences.push(...compareQuantity(uncounted.filter(isSameBatch), quantity, row, batch))
    uncounted = uncounted.filter((move) => !isSameBatch(move))
    remaining = money(remaining - quantity)
  }
  return [...differences, ...compareQuantity(uncounted, Math.max(remaining, 0), row)]
}

/** Compares booked stock with its counted quantity. `row` and `batch` are used if nothing is booked. */
function compareQuantity(
  booked: StockMove[],
  counted: number,
  row: CheckRow,
  batch: Partial<Batch> = {},
): Difference[] {
  const surplus = money(counted - totalQuantity(booked))
  if (surplus > 0) {
    const last = booked.at(-1)
    return [
      last
        ? differenceAt(last, surplus)
        : { ...placeOf(row), batch: batchFields(batch), quantity: surplus },
    ]
  }

  // Missing goods are taken from the batches that expire first.
  let missing = -surplus
  const differences: Difference[] = []
  for (const move of booked) {
    const taken = Math.min(move.quantity, missing)
    if (taken <= 0) continue
    differences.push(differenceAt(move, -taken))
    missing = money(missing - taken)
  }
  return differences
}

const placeOf = ({ prop_value_id, position_id }: CheckRowKey) => ({ prop_value_id, position_id })

const differenceAt = (move: StockMove, quantity: number): Difference => ({
  ...placeOf(move),
  batch: batchFields(move.row, move.batch_id),
  quantity,
})
