import type { Ware } from '@/actions'
import { S2I, dateTimeToStamp, stampToDateTime, type Stamp } from '@/core/comDriver'
import type { CheckBatch } from '@/server/contract'
import { sum } from './counts'

const MONTHS = 1
const YEARS = 2

/** How long the goods keep from a day on; 0 when that is not known. */
export function expiryOf(ware: Ware, productdate: Stamp): Stamp {
  const life = S2I(ware.uselifeday)
  if (!ware.uselifeactive || !life || !productdate) return 0
  const made = stampToDateTime(productdate)
  const [year, month, day] = [made.getFullYear(), made.getMonth(), made.getDate()]
  const type = S2I(ware.uselifetype)
  // A day that the month does not have runs on into the next one.
  if (type === YEARS) return dateTimeToStamp(new Date(year + life, month, day))
  if (type === MONTHS) return dateTimeToStamp(new Date(year, month + life, day))
  return dateTimeToStamp(new Date(year, month, day + life))
}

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

/** What was counted in batches, and how much that is. */
export function countBatches(batches: CheckBatch[]) {
  const batch = batches.filter(isKnown)
  return { quantity: sum(...batch.map(({ quantity }) => quantity)), batch }
}
