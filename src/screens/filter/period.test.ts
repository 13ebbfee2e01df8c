/*
 * Checks that `startOfDay` and `endOfDay` turn dates or numbers of days ago into the first and
 * last second of a period. The day counts come from `periodTabs`, so the cases also cover its
 * values.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatStamp } from '@/core/filters'
import { endOfDay, periodTabs, startOfDay } from './period'

afterEach(() => void vi.useRealTimers())

/**
 * The names depend on the order of `periodTabs`, so reordering the tabs changes what the cases
 * below test.
 */
const [today, yesterday, week, month] = periodTabs.map(({ days }) => days)
type Day = Parameters<typeof startOfDay>[0]

// A row with one day ends today. Thirty days before 15 March 2024 is 14 February, because that
// February has 29 days. Start and end are calculated independently, so a reversed period is not
// swapped.
test.each([
  ['today', [today], '2024-03-15 00:00:00', '2024-03-15 23:59:59'],
  ['yesterday and today', [yesterday], '2024-03-14 00:00:00', '2024-03-15 23:59:59'],
  ['the last seven days', [week], '2024-03-08 00:00:00', '2024-03-15 23:59:59'],
  [
    'the last thirty days, across a leap day',
    [month],
    '2024-02-14 00:00:00',
    '2024-03-15 23:59:59',
  ],
  [
    'two dates, regardless of their time',
    [new Date(2024, 1, 29, 23, 59), new Date(2024, 2, 5, 8)],
    '2024-02-29 00:00:00',
    '2024-03-05 23:59:59',
  ],
  [
    'one day',
    [new Date(2024, 2, 5), new Date(2024, 2, 5)],
    '2024-03-05 00:00:00',
    '2024-03-05 23:59:59',
  ],
  [
    'a start after the end is kept',
    [today, yesterday],
    '2024-03-15 00:00:00',
    '2024-03-14 23:59:59',
  ],
] as [string, [first: Day, last?: Day], string, string][])(
  'first and last second of a period: %s',
  (_, [firstDay, lastDay = today], first, last) => {
    // Numbers of days count back from the current time, so the clock must be fixed before the
    // stamps are created.
    vi.useFakeTimers({ now: new Date(2024, 2, 15, 10) })
    const stamps = [startOfDay(firstDay), endOfDay(lastDay)]
    expect(stamps.map((stamp) => formatStamp(stamp))).toEqual([first, last])
  },
)
