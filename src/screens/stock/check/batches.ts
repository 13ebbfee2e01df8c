import type { CheckBatch } from '@/server/contract'
import { sum } from './counts'
import type { Counted } from './pages'

/** The fields that identify a batch. Empty fields (undefined or '') become 0, so that a comparison finds them equal. */
const batchKeyOf = ({ blocknumber, productdate, provider_id }: CheckBatch) =>
  [blocknumber, productdate, provider_id].map((value) => value || 0)

const hasBatchData = (row: CheckBatch) => batchKeyOf(row).some(Boolean)

/** Whether a quantity was entered. Text without a number, such as ".", does not count. */
const isCounted = ({ quantity }: CheckBatch) => !isNaN(parseFloat(String(quantity)))

const totalQuantity = (rows: CheckBatch[]) => sum(...rows.map(({ quantity }) => quantity))

/** Whether any two rows belong to the same batch. */
export function hasDuplicateBatches(rows: CheckBatch[]) {
  const batchKeys = rows.filter(hasBatchData).map((row) => JSON.stringify(batchKeyOf(row)))
  return new Set(batchKeys).size < batchKeys.length
}

/** The rows in which the user edits a count: one for each batch, and one for the quantity that belongs to no batch. */
export function batchRowsOf({ quantity, batch }: Counted): CheckBatch[] {
  const withoutBatch = sum(quantity, -totalQuantity(batch))
  return withoutBatch > 0 ? [...batch, { quantity: withoutBatch }] : batch
}

/**
 * The count that results from the edited rows: their total quantity, and the rows that belong to a batch. Rows without
 * a quantity are ignored, unless they have a batch number. If no row remains, the count stays `oldCount`.
 */
export function countFromBatches(rows: CheckBatch[], oldCount: Counted): Counted {
  const filledRows = rows.filter((row) => row.blocknumber || isCounted(row))
  if (!filledRows.length) return oldCount
  return { quantity: totalQuantity(filledRows), batch: filledRows.filter(hasBatchData) }
}
