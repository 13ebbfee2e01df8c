import { reactive } from 'vue'
import { stampToDateTime } from '@/core/comDriver'
import { createPeriod, type Period } from './period'
import type { FilterRow } from './filterRows'

/** What a list is narrowed by. */
export interface Filter {
  /** The lines of its panel. */
  rows: FilterRow[]
  /** What the server is asked with. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each list has parameters of its own
  param: Record<string, any>
  /** What the picked records are called, by their parameters. */
  names: Record<string, string | undefined>
  /** How many days ago its period begins and ends. A date that was picked, or that the page has brought, is not there. */
  daysAgo: Partial<Record<string, number>>
}

/** The dates of the last days, as far as nobody picked them, are those of today's last days. None passes a picked end. */
export function updateDefaultDates({ param, daysAgo }: Filter) {
  const today = createPeriod(daysAgo.startdate ?? 0)
  for (const date in daysAgo) param[date] = today[date as keyof Period]
  if ('startdate' in daysAgo && param.startdate > param.enddate)
    param.startdate = createPeriod(stampToDateTime(param.enddate)).startdate
}

/**
 * The filter that a list opens with; what its page was opened with stands over the list's own values. With `days` it
 * has a period: from so many days ago until today.
 */
export function createFilter(
  rows: FilterRow[],
  { days, ...defaults }: { days?: number; [key: string]: unknown } = {},
  pageParam: Record<string, unknown> = {},
): Filter {
  const param: Filter['param'] = {
    showClass: false,
    paramLeftCaption: '',
    paramCenterCaption: '筛选条件',
    paramRightCaption: '确定',
    ...Object.fromEntries(rows.map(({ key, initial = 0 }) => [key, initial])),
    ...defaults,
  }
  const names: Filter['names'] = {}
  const daysAgo: Filter['daysAgo'] = days === undefined ? {} : { startdate: days, enddate: 0 }
  for (const [key, value] of Object.entries(pageParam)) {
    if (!value || key === 'type') continue
    if (key.endsWith('_name')) names[key.replace(/name$/, 'id')] = String(value)
    else {
      param[key] = value
      delete daysAgo[key]
    }
  }
  const filter = reactive({ rows, param, names, daysAgo })
  updateDefaultDates(filter)
  return filter
}
