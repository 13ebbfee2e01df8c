import { createEndStame, dateToStamp, type Stamp } from '@/core/comDriver'

export interface Period {
  startdate: Stamp
  enddate: Stamp
}

/** A date, or a number of days before today. */
type DateOrDaysAgo = Date | number

const DAY_IN_MS = 24 * 60 * 60 * 1000

function startOfDay(day: DateOrDaysAgo) {
  const date = typeof day === 'number' ? new Date(Date.now() - day * DAY_IN_MS) : day
  const midnight = dateToStamp(date)
  return midnight
}

const endOfDay = (day: DateOrDaysAgo) => createEndStame(startOfDay(day))

/** The period from the start of the first day to the end of the last day. By default, the last day is today. */
export const createPeriod = (first: DateOrDaysAgo, last: DateOrDaysAgo = 0): Period => ({
  startdate: startOfDay(first),
  enddate: endOfDay(last),
})

/** Periods that the user can choose with one tap. They start `days` days ago. All end today, so 昨日 covers two days. */
export const periodTabs = [
  { caption: '今日', days: 0 },
  { caption: '昨日', days: 1 },
  { caption: '近7天', days: 7 },
  { caption: '近30天', days: 30 },
]
