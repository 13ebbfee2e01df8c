import { S2I } from './convert'

/** A date and time as the server stores it: Unix time in seconds, 0 for none. */
export type Stamp = number

const DATE = /^(\d{4})-(\d\d)-(\d\d)$/
const DAY_END = 24 * 60 * 60 - 1

export const checkDate = (text: string) => DATE.test(text)

/** Converts a "yyyy-MM-dd" text to midnight of that day in local time. Any other text becomes Unix time 0. */
export function stringToDate(text: string): Date {
  const [, year, month, day] = DATE.exec(text) ?? []
  return year ? new Date(+year, +month - 1, +day) : new Date(0)
}

export const stringToStamp = (text: string): Stamp => dateTimeToStamp(stringToDate(text))

export const stampToDateTime = (stamp: Stamp) => new Date(S2I(stamp) * 1000)

/** Returns midnight of the date's day in local time. Returns 0 if there is no date or the date is Unix time 0. */
export function dateToStamp(date?: Date | null): Stamp {
  if (!date?.getTime()) return 0
  const dayWithoutTime = formatDate(date)
  return stringToStamp(dayWithoutTime)
}

/** Converts a date to Unix time in seconds, with its time of day. A "yyyy-MM-dd" text becomes midnight of that day. */
export function dateTimeToStamp(date: Date | string): Stamp {
  const time = typeof date === 'string' ? stringToDate(date) : date
  return Math.floor(time.getTime() / 1000)
}

/** Returns the last second of a day. `stamp` is the midnight with which the day begins. */
export const createEndStame = (stamp: Stamp): Stamp => stamp + DAY_END

export const formatTimeStamp = (stamp: Stamp, format?: string) =>
  formatDate(stampToDateTime(stamp), format)

/** Formats a date in local time. `format` can contain yyyy, MM, dd, hh (00 to 23), mm and ss. */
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
