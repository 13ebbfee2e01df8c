import type { CheckBatch } from '@/server/contract'
import { sum } from './counts'
import type { Counted } from './pages'

/** What tells one batch from another. An emptied field is as good as one that was never typed. */
const namesOf = ({ blocknumber, productdate, provider_id }: CheckBatch) =>
  [blocknumber, productdate, provider_id].map((name) => name || 0)

const isNamed = (row: CheckBatch) => namesOf(row).some(Boolean)

/** Text without a number is no count. */
const isCounted = ({ quantity }: CheckBatch) => !isNaN(parseFloat(String(quantity)))

const totalOf = (rows: CheckBatch[]) => sum(...rows.map(({ quantity }) => quantity))

/** Whether two rows name the same batch. */
export function hasDoubles(rows: CheckBatch[]) {
  const named = rows.filter(isNamed).map((row) => JSON.stringify(namesOf(row)))
  return new Set(named).size < named.length
}

/** The rows to count in: what goods have beyond their batches stands in a row that names none. */
export function rowsOf({ quantity, batch }: Counted): CheckBatch[] {
  const beyond = sum(quantity, -totalOf(batch))
  return beyond > 0 ? [...batch, { quantity: beyond }] : batch
}

/**
 * What was counted, and of that what was counted in batches. A batch may have its number alone. Where nothing was
 * entered the goods keep the count they had `before`.
 */
export function countBatches(rows: CheckBatch[], before: Counted): Counted {
  const counted = rows.filter((row) => row.blocknumber || isCounted(row))
  if (!counted.length) return before
  return { quantity: totalOf(counted), batch: counted.filter(isNamed) }
}
