import type { CheckPlace, CheckRow, WareDetail } from '@/server/contract'
import { money } from './money'
import type { Move } from './stock'

const total = (moves: Move[]) => money(moves.reduce((sum, { quantity }) => sum + quantity, 0))

const isSameWare = (a: CheckPlace) => (b: CheckPlace) =>
  a.ware_id === b.ware_id && a.prop_value_id === b.prop_value_id && a.stock_id === b.stock_id

/**
 * What the books have of counted goods, each position and batch by itself, the first to expire first. A row
 * without position stands for all of the store that no other row counts.
 */
export function bookedFor(held: Move[], row: CheckPlace, rows: CheckPlace[]): Move[] {
  const { position_id } = row
  const counted = rows.filter(isSameWare(row)).map((other) => other.position_id)
  return held
    .filter(isSameWare(row))
    .filter((move) =>
      position_id
        ? move.position_id === position_id
        : !move.position_id || !counted.includes(move.position_id),
    )
    .sort((a, b) => a.row.expiredate - b.row.expiredate)
}

export const quantityFor = (held: Move[], row: CheckPlace, rows: CheckPlace[]) =>
  total(bookedFor(held, row, rows))

type Batch = Pick<
  WareDetail,
  'batch_id' | 'blocknumber' | 'productdate' | 'expiredate' | 'provider_id'
>

/** So much was found at a position beyond the books, or is missing there when below 0. */
export interface Difference {
  position_id: number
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
      const { position_id } = place ?? row
      const known = place ? batchOf(place.row, place.batch_id) : batchOf(batch)
      found.push({ position_id, batch: known, quantity: beyond })
    }
    for (const { position_id, batch_id, quantity, row: known } of booked) {
      const missing = Math.min(quantity, -beyond)
      if (missing <= 0) continue
      found.push({ position_id, batch: batchOf(known, batch_id), quantity: -missing })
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
