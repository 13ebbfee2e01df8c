import type { CheckBatch } from '@/server/contract'
import { sum } from './counts'
import type { Counted } from './pages'

/** What tells one batch from another. An emptied field is as good as one that was never typed. */
const batchKeyOf = ({ blocknumber, productdate, provider_id }: CheckBatch) =>
  [blocknumber, productdate, provider_id].map((name) => name || 0)

const hasBatchKey = (row: CheckBatch) => batchKeyOf(row).some(Boolean)

/** Text without a number is no count. */
const isCounted = ({ quantity }: CheckBatch) => !isNaN(parseFloat(String(quantity)))

const totalQuantity = (rows: CheckBatch[]) => sum(...rows.map(({ quantity }) => quantity))

/** Whether two rows name the same batch. */
export function hasDuplicates(rows: CheckBatch[]) {
  const batchKeys = rows.filter(hasBatchKey).map((row) => JSON.stringify(batchKeyOf(row)))
  return new Set(batchKeys).size < batchKeys.length
}

/** The rows to count in: what goods have beyond their batches stands in a row that names none. */
export function batchRowsOf({ quantity, batch }: Counted): CheckBatch[] {
  const withoutBatch = sum(quantity, -totalQuantity(batch))
  return withoutBatch > 0 ? [...batch, { quantity: withoutBatch }] : batch
}

/**
 * What was counted, and of that what was counted in batches. A batch may have its number alone. Where nothing was
 * entered the goods keep the count they had `before`.
 */
export function countFromBatches(rows: CheckBatch[], oldCount: Counted): Counted {
  const counted = rows.filter((row) => row.blocknumber || isCounted(row))
  if (!counted.length) return oldCount
  return { quantity: totalQuantity(counted), batch: counted.filter(hasBatchKey) }
}
