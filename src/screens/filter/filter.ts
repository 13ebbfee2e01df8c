import { reactive } from 'vue'
import { stampToDateTime } from '@/core/comDriver'
import { createPeriod } from './period'
import type { FilterRow } from './filterRows'

/** The filter of a list. The filter panel changes it, and the requests of the list send it. */
export interface Filter {
  /** The rows of the filter panel. */
  rows: FilterRow[]
  /** The request parameters of the list. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the parameters depend on the list
  param: Record<string, any>
  /** The names of the chosen records. The keys are those of `param`. */
  names: Record<string, string | undefined>
  /**
   * For the start and end of the default period: how many days they are before today. There is no entry for a date that
   * the user has set, or that the page was opened with.
   */
  daysAgo: Partial<Record<string, number>>
}

/**
 * Updates the default dates, as the page may have been open since yesterday. Dates that the user has set stay. If the
 * default start comes after an end that the user has set, the period starts on the day of this end.
 */
export function updateDefaultDates({ param, daysAgo }: Filter) {
  const defaultPeriod = createPeriod(daysAgo.startdate ?? 0)
  if ('enddate' in daysAgo) param.enddate = defaultPeriod.enddate
  if (!('startdate' in daysAgo)) return
  const isAfterEnd = defaultPeriod.startdate > param.enddate
  const startOfEndDay = () => createPeriod(stampToDateTime(param.enddate)).startdate
  param.startdate = isAfterEnd ? startOfEndDay() : defaultPeriod.startdate
}

/**
 * Creates the filter of a list. `defaults` override the initial values of the rows, and `pageParam`, the parameters that
 * the page was opened with, override both. With `days`, the filter has a period from that many days ago until today.
 */
export function createFilter(
  rows: FilterRow[],
  { days, ...defaults }: { days?: number; [key: string]: unknown } = {},
  pageParam: Record<string, unknown> = {},
): Filter {
  const initialValues = Object.fromEntries(rows.map(({ key, initial = 0 }) => [key, initial]))
  const param: Filter['param'] = {
    showClass: false,
    paramLeftCaption: '',
    paramCenterCaption: '筛选条件',
    paramRightCaption: '确定',
    ...initialValues,
    ...defaults,
  }
  const names: Filter['names'] = {}
  const daysAgo: Filter['daysAgo'] = days === undefined ? {} : { startdate: days, enddate: 0 }
  for (const [key, value] of Object.entries(pageParam)) {
    if (!value || key === 'type') continue
    if (key.endsWith('_name')) {
      // For example, `client_name` is the name of the record whose id is in `client_id`.
      names[key.replace(/name$/, 'id')] = String(value)
    } else {
      param[key] = value
      delete daysAgo[key]
    }
  }
  const filter = reactive({ rows, param, names, daysAgo })
  updateDefaultDates(filter)
  return filter
}
