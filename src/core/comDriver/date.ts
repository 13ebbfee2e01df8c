import { S2I } from './convert'

/** A date and time as the server stores it: Unix time in seconds, 0 for none. */
export type Stamp = number

const DATE = /^(\d{4})-(\d\d)-(\d\d)$/
const DAY_END = 86399

export const checkDate = (text: string) => DATE.test(text)

/** Local midnight of a "yyyy-MM-dd" text. Any other text becomes Unix time 0. */
export function stringToDate(text: string): Date {
  const [, year, month, day] = DATE.exec(text) ?? []
  return year ? new Date(+year, +month - 1, +day) : new Date(0)
}

export const stringToStamp = (text: string): Stamp => dateTimeToStamp(stringToDate(text))

export const stampToDateTime = (stamp: Stamp) => new Date(S2I(stamp) * 1000)

/** Local midnight of the date. The result is 0 for no date, and for Unix time 0, which stands for no date. */
export const dateToStamp = (date?: Date | null): Stamp =>
  date?.getTime() ? stringToStamp(formatDate(date)) : 0

/** The exact time of a date, or local midnight of a "yyyy-MM-dd" text. */
export const dateTimeToStamp = (date: Date | string): Stamp =>
  Math.floor((typeof date === 'string' ? stringToDate(date) : date).getTime() / 1000)

/** The last second of the day that begins at this time. */
export const createEndStame = (stamp: Stamp): Stamp => stamp + DAY_END

export const formatTimeStamp = (stamp: Stamp, format?: string) =>
  formatDate(stampToDateTime(stamp), format)

/** Replaces "yyyy", "MM", "dd", "hh" (00 to 23), "mm" and "ss" by the parts of the local date. */
export function formatDate(date: Date | string, format = 'yyyy-MM-dd'): string {
  const time = typeof date === 'string' ? stringToDate(date) : date
  const parts: Record<string, number> = {
    yyyy: time.getFullYear(),
    MM: time.getMonth() + 1,
    dd: time.getDate(),
    hh: time.getHours(),
    mm: time.getMinutes(),
    ss: time.getSeconds(),
  }
  return format.replace(/yyyy|MM|dd|hh|mm|ss/g, (part) =>
    String(parts[part]).padStart(part.length, '0'),
  )
}
