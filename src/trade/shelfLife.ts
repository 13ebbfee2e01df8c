import { S2I, dateTimeToStamp, stampToDateTime, type Stamp } from '@/core/comDriver'
import type { Ware } from './goods'

const MONTHS = 1
const YEARS = 2

/** Returns the day on which goods expire. Returns 0 if their shelf life or their production date is unknown. */
export function expiryDate(ware: Ware, productdate: Stamp): Stamp {
  const shelfLife = S2I(ware.uselifeday)
  if (!ware.uselifeactive || !shelfLife || !productdate) return 0
  const produced = stampToDateTime(productdate)
  const year = produced.getFullYear()
  const month = produced.getMonth()
  const day = produced.getDate()
  const type = S2I(ware.uselifetype)
  // If the resulting day does not exist, `Date` continues in the next month: 31 April becomes 1 May.
  if (type === YEARS) return dateTimeToStamp(new Date(year + shelfLife, month, day))
  if (type === MONTHS) return dateTimeToStamp(new Date(year, month + shelfLife, day))
  return dateTimeToStamp(new Date(year, month, day + shelfLife))
}
