import { createEndStame, dateToStamp, type Stamp } from '@/core/comDriver'

export interface Period {
  startdate: Stamp
  enddate: Stamp
}

/** A date, or how many days ago it was. */
type DateOrDaysAgo = Date | number

const DAY_IN_MS = 24 * 60 * 60 * 1000
const startOfDay = (day: DateOrDaysAgo) =>
  dateToStamp(typeof day === 'number' ? new Date(Date.now() - day * DAY_IN_MS) : day)

/** From the first second of one day to the last of another, which is today unless told. */
export const createPeriod = (first: DateOrDaysAgo, last: DateOrDaysAgo = 0): Period => ({
  startdate: startOfDay(first),
  enddate: createEndStame(startOfDay(last)),
})

/** The periods that figures are shown for, by how many days ago they start. All end today. */
export const periodTabs = [
  { caption: '今日', days: 0 },
  { caption: '昨日', days: 1 },
  { caption: '近7天', days: 7 },
  { caption: '近30天', days: 30 },
]
