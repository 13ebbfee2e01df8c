/*
 * Checks what happens to a list's default period when the page stays open overnight. Each case
 * creates a filter on the evening of 2 March, may change it as a user would, moves the clock to
 * the next morning and updates the dates.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatStampDate } from '@/core/filters'
import { createFilter, updateDefaultDates, type Filter } from './filter'

afterEach(() => void vi.useRealTimers())

/** Picks a start date, as the filter panel does. */
const pick = (filter: Filter) => {
  filter.param.startdate = Date.now() / 1000
  // A date without an entry here counts as set by the user, so `updateDefaultDates` leaves it
  // alone.
  delete filter.defaultDaysAgo.startdate
}

// Seven days before 3 March is 24 February. With `days: 1` the default start would be 2 March,
// after the picked end on 1 March, so the start falls back to that day.
test.each<[string, { days?: number }, { enddate?: number }, (filter: Filter) => void, string[]]>([
  ['moves to that day', { days: 7 }, {}, () => {}, ['2026-02-24', '2026-03-03']],
  ['keeps a date that the user has picked', { days: 7 }, {}, pick, ['2026-03-02', '2026-03-03']],
  [
    'keeps a date that the page was opened with',
    { days: 7 },
    { enddate: new Date(2026, 1, 28).getTime() / 1000 },
    () => {},
    ['2026-02-24', '2026-02-28'],
  ],
  [
    'does not start after the end that the user has picked',
    { days: 1 },
    {},
    ({ param, defaultDaysAgo }) => {
      param.enddate = new Date(2026, 2, 1, 23).getTime() / 1000
      delete defaultDaysAgo.enddate
    },
    ['2026-03-01', '2026-03-01'],
  ],
  ['stays empty if the list has none', {}, {}, () => {}, ['', '']],
])('on the next day the period of a list %s', (_, own, page, act, dates) => {
  // The clock must be set before `createFilter`, which already calculates the default dates from
  // it.
  vi.useFakeTimers({ now: new Date(2026, 2, 2, 20) })
  const filter = createFilter([], own, page)
  act(filter)
  vi.setSystemTime(new Date(2026, 2, 3, 8))
  updateDefaultDates(filter)
  const { startdate, enddate } = filter.param
  expect([startdate, enddate].map((stamp) => formatStampDate(stamp))).toEqual(dates)
})
