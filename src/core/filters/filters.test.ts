/*
 * Compares the text that the formatting functions return with fixed expectations. The clock stands
 * still at `now`, and the times in the table are counted back from it, so each age is exact.
 * Pictures have their own test, because one case there matches a pattern rather than an exact
 * value.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as filters from '.'

/**
 * Months count from 0, so this is Tuesday, 5 March 2024, in local time. Weekday and clock time in
 * the table therefore hold in every time zone.
 */
const now = new Date(2024, 2, 5, 15, 30)
beforeEach(() => {
  vi.useFakeTimers({ now })
})
afterEach(() => {
  vi.useRealTimers()
})

const minutesAgo = (minutes: number) => new Date(now.getTime() - minutes * 60_000)
const { formatTime, formatCourseTime, weekDate, num, yuan } = filters

// Several rows sit on a limit: 12 hours is no longer below the limit of `timeAgo`, so the date
// appears, and 9 days are capped at 3. 93784 seconds are 86400 + 7200 + 180 + 4, and the last 4
// are dropped.
test.each([
  [formatTime, minutesAgo(0.5), '刚刚'],
  [formatTime, minutesAgo(59), '59分钟前'],
  [formatTime, minutesAgo(11 * 60), '11小时前'],
  [formatTime, minutesAgo(12 * 60), '03/05 03:30'],
  [formatTime, null, ''],
  [formatCourseTime, minutesAgo(4), '刚刚'],
  [formatCourseTime, minutesAgo(23 * 60), '23小时前'],
  [formatCourseTime, minutesAgo(2 * 1440), '2天前'],
  [formatCourseTime, minutesAgo(9 * 1440), '3天前'],
  [weekDate, minutesAgo(2 * 1440), '星期日'],
  [filters.formatVoiceTime, 3725, '62分05秒'],
  [filters.formatVoicePlayTime, 65, '01:05'],
  [filters.formatAudio, '02:05', 125],
  [filters.formatFreeFinishTime, -5, '剩余：0天0小时0分钟'],
  [filters.formatFreeFinishTime, 93784, '剩余：1天2小时3分钟'],
  [filters.formatMobile, '13800138000', '138  0013  8000'],
  [yuan, 12.5, '¥12.5'],
  [yuan, 140.79999999999998, '¥140.8'],
  [yuan, '3.10', '¥3.10'],
  [yuan, undefined, '¥0'],
  [num, 10000, 10000],
  [num, 10001, '1万'],
  [num, 123456, '12.35万'],
  [filters.formatStamp, 0, ''],
] as [(value: never) => unknown, unknown, unknown][])('%o of %o is %o', (filter, value, shown) => {
  expect(filter(value as never)).toBe(shown)
})

test('the size is added to the address of a picture, and a missing picture is replaced by the default one', () => {
  const { formatImage, oss_w, oss_w_h } = filters
  expect(formatImage('a.jpg', 'ware', 200)).toBe('a.jpg?x-oss-process=image/resize,w_200')
  expect(oss_w_h('a.jpg', 110, 100)).toBe('a.jpg?x-oss-process=image/resize,w_110,h_100')
  // Without a height, the width is ignored too and the URL stays as it is.
  expect(oss_w_h('a.jpg', 110)).toBe('a.jpg')
  expect(oss_w('', 200)).toBe('')
  expect(formatImage('', 'ware', 200)).toMatch(/^data:image/)
  expect(formatImage('', 'partner')).toBe('')
})
