import { createEndStame, dateToStamp, type Stamp } from '@/core/comDriver'

export interface Period {
  startdate: Stamp
  enddate: Stamp
}

/** A date, or how many days ago it was. */
type Day = Date | number

const DAY = 24 * 60 * 60 * 1000
const midnight = (day: Day) =>
  dateToStamp(typeof day === 'number' ? new Date(Date.now() - day * DAY) : day)

/** From the first second of one day to the last of another, which is today unless told. */
export const period = (first: Day, last: Day = 0): Period => ({
  startdate: midnight(first),
  enddate: createEndStame(midnight(last)),
})

/** The periods that figures are shown for, by how many days ago they start. All end today. */
export const periodTabs = [
  { caption: '今日', days: 0 },
  { caption: '昨日', days: 1 },
  { caption: '近7天', days: 7 },
  { caption: '近30天', days: 30 },
]
