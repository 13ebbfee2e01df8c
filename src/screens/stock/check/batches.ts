import type { CheckBatch } from '@/server/contract'
import { subtractQuantity, sumQuantities } from './counts'
import type { Counted } from './pages'

/** The fields that identify a batch. Empty fields (undefined or '') become 0, so that a comparison finds them equal. */
const batchFieldsOf = ({ blocknumber, productdate, provider_id }: CheckBatch) =>
  [blocknumber, productdate, provider_id].map((value) => value || 0)

const hasBatchData = (row: CheckBatch) => batchFieldsOf(row).some(Boolean)

/** Whether a quantity was entered. Text without a number, such as ".", does not count. */
const isCounted = ({ quantity }: CheckBatch) => !isNaN(parseFloat(String(quantity)))

const totalQuantity = (rows: CheckBatch[]) => sumQuantities(...rows.map(({ quantity }) => quantity))

export function hasDuplicateBatches(rows: CheckBatch[]) {
  const batchKeys = rows.filter(hasBatchData).map((row) => JSON.stringify(batchFieldsOf(row)))
  return new Set(batchKeys).size < batchKeys.length
}

/** The rows in which the user edits a count: one for each batch, and one for the quantity that belongs to no batch. */
export function batchRowsOf({ quantity, batch }: Counted): CheckBatch[] {
  const quantityWithoutBatch = subtractQuantity(quantity, totalQuantity(batch))
  if (quantityWithoutBatch <= 0) return batch
  return [...batch, { quantity: quantityWithoutBatch }]
}

/**
 * Creates a count from the edited rows: their total quantity, and the batches. Rows that have no quantity and no batch
 * number are ignored. If all rows are ignored, returns undefined.
 */
export function createCountFromBatches(rows: CheckBatch[]): Counted | undefined {
  const isFilledIn = (row: CheckBatch) => row.blocknumber || isCounted(row)
  const filledRows = rows.filter(isFilledIn)
  if (!filledRows.length) return undefined
  return { quantity: totalQuantity(filledRows), batch: filledRows.filter(hasBatchData) }
}
