import { reactive } from 'vue'
import { stampToDateTime } from '@/core/comDriver'
import { createPeriod } from './period'
import type { FilterRow } from './filterRows'

/** The filter of a list, shared by its filter panel and its requests. */
export interface Filter {
  /** The rows of the filter panel. */
  rows: FilterRow[]
  /** The request parameters of the list. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the parameters depend on the list
  param: Record<string, any>
  /** Names of the chosen records, by parameter. */
  names: Record<string, string | undefined>
  /**
   * Start and end of the default period, in days before today. A date set by the user or by the page's opener is fixed
   * and has no entry here.
   */
  daysAgo: Partial<Record<string, number>>
}

/**
 * Moves the default period to the current day, as the page may have been open since yesterday. Fixed dates stay. A
 * default start never comes after a fixed end.
 */
export function updateDefaultDates({ param, daysAgo }: Filter) {
  const defaultPeriod = createPeriod(daysAgo.startdate ?? 0)
  if ('enddate' in daysAgo) param.enddate = defaultPeriod.enddate
  if ('startdate' in daysAgo) {
    const isAfterEnd = defaultPeriod.startdate > param.enddate
    param.startdate = isAfterEnd
      ? createPeriod(stampToDateTime(param.enddate)).startdate
      : defaultPeriod.startdate
  }
}

/**
 * Creates the filter of a list. The page's own parameters override the list's `defaults`. With `days`, the filter has
 * a period that starts that many days ago and ends today.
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
    // For example, `client_name` is the name of the record in `client_id`.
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
