import type { CheckPlace, CheckRow, WareDetail } from '@/server/contract'
import { money } from './money'
import type { Move } from './stock'

const total = (moves: Move[]) => money(moves.reduce((sum, { quantity }) => sum + quantity, 0))

/** What a row leaves open, its SKU or its position, may be any. */
const standsFor = (row: CheckPlace) => (move: Move) =>
  move.ware_id === row.ware_id &&
  move.stock_id === row.stock_id &&
  (!row.prop_value_id || move.prop_value_id === row.prop_value_id) &&
  (!row.position_id || move.position_id === row.position_id)

const closeness = ({ prop_value_id, position_id }: CheckPlace) =>
  (prop_value_id ? 2 : 0) + (position_id ? 1 : 0)

/**
 * What the books have of counted goods, each position and batch by itself, the first to expire first. A row
 * without position stands for all of the store that no closer row counts.
 */
export function bookedFor(held: Move[], row: CheckPlace, rows: CheckPlace[]): Move[] {
  const closer = rows
    .filter((other) => other.ware_id === row.ware_id && closeness(other) > closeness(row))
    .map(standsFor)
  return held
    .filter(standsFor(row))
    .filter((move) => !closer.some((isCounted) => isCounted(move)))
    .sort((a, b) => a.row.expiredate - b.row.expiredate)
}

export const quantityFor = (held: Move[], row: CheckPlace, rows: CheckPlace[]) =>
  total(bookedFor(held, row, rows))

type Batch = Pick<
  WareDetail,
  'batch_id' | 'blocknumber' | 'productdate' | 'expiredate' | 'provider_id'
>

/** So much was found at a place beyond the books, or is missing there when below 0. */
export interface Difference extends Pick<CheckPlace, 'prop_value_id' | 'position_id'> {
  batch: Batch
  quantity: number
}

const batchOf = (from: Partial<Batch>, batch_id = ''): Batch => {
  const { blocknumber = '', productdate = 0, expiredate = 0, provider_id = 0 } = from
  return { batch_id, blocknumber, productdate, expiredate, provider_id }
}

/** Where a count differs from the books. What was counted without its batch may be of any other one. */
export function differences(held: Move[], row: CheckRow, rows: CheckRow[]): Difference[] {
  const found: Difference[] = []

  const compare = (booked: Move[], counted: number, batch: Partial<Batch> = {}) => {
    let beyond = money(counted - total(booked))
    if (beyond > 0) {
      const place = booked.at(-1)
      const { prop_value_id, position_id } = place ?? row
      const known = place ? batchOf(place.row, place.batch_id) : batchOf(batch)
      found.push({ prop_value_id, position_id, batch: known, quantity: beyond })
    }
    for (const { prop_value_id, position_id, batch_id, quantity, row: known } of booked) {
      const missing = Math.min(quantity, -beyond)
      if (missing <= 0) continue
      found.push({
        prop_value_id,
        position_id,
        batch: batchOf(known, batch_id),
        quantity: -missing,
      })
      beyond = money(beyond + missing)
    }
  }

  let others = bookedFor(held, row, rows)
  let left = Number(row.quantity)
  for (const batch of row.batch) {
    const isIt = ({ row: known }: Move) =>
      known.blocknumber === (batch.blocknumber ?? '') &&
      (!batch.productdate || known.productdate === batch.productdate)
    const quantity = Number(batch.quantity) || 0
    compare(others.filter(isIt), quantity, batch)
    others = others.filter((move) => !isIt(move))
    left = money(left - quantity)
  }
  compare(others, Math.max(left, 0))
  return found
}
