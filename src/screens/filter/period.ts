import { createEndStame, dateToStamp, type Stamp } from '@/core/comDriver'

/** The period to which a list is restricted: its first and its last second. */
export interface Period {
  startdate: Stamp
  enddate: Stamp
}

type DateOrDaysAgo = Date | number

const DAY_IN_MS = 24 * 60 * 60 * 1000

export function startOfDay(day: DateOrDaysAgo): Stamp {
  const date = typeof day === 'number' ? new Date(Date.now() - day * DAY_IN_MS) : day
  return dateToStamp(date)
}

/** The last second of a day. */
export const endOfDay = (day: DateOrDaysAgo): Stamp => createEndStame(startOfDay(day))

/** Periods that the user can choose with one tap. They start `days` days ago. All end today, so 昨日 covers two days. */
export const periodTabs = [
  { caption: '今日', days: 0 },
  { caption: '昨日', days: 1 },
  { caption: '近7天', days: 7 },
  { caption: '近30天', days: 30 },
]
