import { S2I, dateTimeToStamp, stampToDateTime, type Stamp } from '@/core/comDriver'
import type { Ware } from './goods'

const MONTHS = 1
const YEARS = 2

/** How long the goods keep from a day on; 0 when that is not known. */
export function expiryDate(ware: Ware, productdate: Stamp): Stamp {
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
