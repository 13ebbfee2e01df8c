import { S2I, add0, formatDate, formatTimeStamp } from '../comDriver'

export const formatStamp = (stamp: unknown, format = 'yyyy-MM-dd hh:mm:ss') =>
  S2I(stamp) ? formatTimeStamp(S2I(stamp), format) : ''

export const formatStampDate = (stamp: unknown) => formatStamp(stamp, 'yyyy-MM-dd')

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const secondsSince = (time: Date) => (Date.now() - time.getTime()) / 1000

/**
 * Describes how long ago something was, e.g. "5 minutes ago". For less than `justNow` seconds, the text is "just now".
 * Returns undefined from `limit` seconds on.
 */
function timeAgo(seconds: number, { justNow, limit }: { justNow: number; limit: number }) {
  if (seconds < justNow) return '刚刚'
  if (seconds < HOUR) return `${Math.floor(seconds / MINUTE)}分钟前`
  if (seconds < limit) return `${Math.floor(seconds / HOUR)}小时前`
}

/** Formats a time in the last 12 hours as e.g. "5 minutes ago", and an older time as date and time. */
export function formatTime(time?: Date | null, dateOnly = false) {
  if (!time) return ''
  const recentTime = timeAgo(secondsSince(time), { justNow: MINUTE, limit: 12 * HOUR })
  return recentTime ?? formatDate(time, dateOnly ? 'MM/dd' : 'MM/dd hh:mm')
}

const MAX_DAYS_AGO = 3

/** Formats a time as "5 minutes ago", "2 hours ago" or "2 days ago". All older times become "3 days ago". */
export function formatCourseTime(time?: Date | null) {
  if (!time) return ''
  const seconds = secondsSince(time)
  const recentTime = timeAgo(seconds, { justNow: 5 * MINUTE, limit: DAY })
  if (recentTime) return recentTime
  const days = Math.floor(seconds / DAY)
  return `${Math.min(days, MAX_DAYS_AGO)}天前`
}

/** Returns the weekday of a time in the last seven days. Older times are returned unchanged. */
export function weekDate(time: Date): string | Date {
  const isOlderThanWeek = secondsSince(time) > 7 * DAY
  if (isOlderThanWeek) return time
  const weekday = '日一二三四五六'[time.getDay()]
  return `星期${weekday}`
}

const minutesAndSeconds = (seconds: number) =>
  [seconds / MINUTE, seconds % MINUTE].map(Math.floor).map(add0)

export function formatVoiceTime(duration: number) {
  const [minutes, seconds] = minutesAndSeconds(duration)
  return `${minutes}分${seconds}秒`
}
export const formatVoicePlayTime = (duration: number) => minutesAndSeconds(duration).join(':')

/** Converts a "mm:ss" text to seconds. */
export function formatAudio(text: string) {
  const minutes = S2I(text.slice(0, 2))
  const seconds = S2I(text.slice(3, 5))
  return minutes * MINUTE + seconds
}

export function formatFreeFinishTime(seconds: number) {
  const remaining = Math.max(seconds, 0)
  const days = Math.floor(remaining / DAY)
  const hours = Math.floor((remaining % DAY) / HOUR)
  const minutes = Math.floor((remaining % HOUR) / MINUTE)
  return `剩余：${days}天${hours}小时${minutes}分钟`
}
