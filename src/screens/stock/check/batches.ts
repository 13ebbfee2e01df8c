import type { CheckBatch } from '@/server/contract'
import { sum } from './counts'
import type { Counted } from './pages'

/** The fields that identify a batch. An emptied field equals one that was never filled in. */
const batchKeyOf = ({ blocknumber, productdate, provider_id }: CheckBatch) =>
  [blocknumber, productdate, provider_id].map((name) => name || 0)

const hasBatchKey = (row: CheckBatch) => batchKeyOf(row).some(Boolean)

/** Whether a quantity was entered. Text without a number, such as ".", is none. */
const isCounted = ({ quantity }: CheckBatch) => !isNaN(parseFloat(String(quantity)))

const totalQuantity = (rows: CheckBatch[]) => sum(...rows.map(({ quantity }) => quantity))

/** Whether two rows belong to the same batch. */
export function hasDuplicates(rows: CheckBatch[]) {
  const batchKeys = rows.filter(hasBatchKey).map((row) => JSON.stringify(batchKeyOf(row)))
  return new Set(batchKeys).size < batchKeys.length
}

/** The rows for editing. A quantity that belongs to no batch gets a row of its own without batch data. */
export function batchRowsOf({ quantity, batch }: Counted): CheckBatch[] {
  const withoutBatch = sum(quantity, -totalQuantity(batch))
  return withoutBatch > 0 ? [...batch, { quantity: withoutBatch }] : batch
}

/**
 * The total quantity, and the rows that belong to a batch. A row with only a batch number is kept. If no row was
 * filled in, the result is `oldCount`.
 */
export function countFromBatches(rows: CheckBatch[], oldCount: Counted): Counted {
  const counted = rows.filter((row) => row.blocknumber || isCounted(row))
  if (!counted.length) return oldCount
  return { quantity: totalQuantity(counted), batch: counted.filter(hasBatchKey) }
}
