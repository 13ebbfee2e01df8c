import type { CheckBatch } from '@/server/contract'
import { sum } from './counts'
import type { Counted } from './pages'

/** Whether two of them are the same batch; what was never entered is the same, too. */
export const hasDoubles = (batches: CheckBatch[]) =>
  batches.some((batch, place) =>
    batches
      .slice(place + 1)
      .some(
        (other) =>
          other.blocknumber === batch.blocknumber &&
          other.productdate === batch.productdate &&
          other.provider_id === batch.provider_id,
      ),
  )

/** A batch is known by its number, or by its day and provider with a count. */
const isKnown = ({ blocknumber, productdate, provider_id, quantity }: CheckBatch) =>
  blocknumber !== undefined || ![productdate, provider_id, quantity].includes(undefined)

/** What was counted in batches, and how much that is. Goods without any keep the count they had `before`. */
export function countBatches(batches: CheckBatch[], before: Counted): Counted {
  const batch = batches.filter(isKnown)
  if (!batch.length) return before
  return { quantity: sum(...batch.map(({ quantity }) => quantity)), batch }
}
