import { reactive } from 'vue'
import { stampToDateTime } from '@/core/comDriver'
import { endOfDay, startOfDay } from './period'
import type { FilterRow } from './filterRows'

/** The filter of a list. The filter panel changes it, and the requests of the list send it. */
export interface Filter {
  rows: FilterRow[]
  /** What the list sends with each request: the values of the rows, and fixed settings such as the type of bills. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the parameters depend on the list
  param: Record<string, any>
  /** The names of the chosen records and options, under the same keys as in `param`. Rows with `format` have none. */
  names: Record<string, string | undefined>
  /**
   * The default dates, as numbers of days before today. For example, `{ startdate: 7, enddate: 0 }` is the last week. A
   * date that the user has set, or that the page was opened with, has no entry.
   */
  defaultDaysAgo: Partial<Record<string, number>>
}

/** Updates the default dates, as the page may have been open since yesterday. Dates that the user has set stay. */
export function updateDefaultDates({ param, defaultDaysAgo }: Filter) {
  const { startdate: startDaysAgo, enddate: endDaysAgo } = defaultDaysAgo
  if (endDaysAgo !== undefined) param.enddate = endOfDay(endDaysAgo)
  if (startDaysAgo === undefined) return
  const defaultStart = startOfDay(startDaysAgo)
  // If the user's end date is before the default start, the period is only the day of the end date.
  const isEndBeforeStart = param.enddate < defaultStart
  param.startdate = isEndBeforeStart ? startOfDay(stampToDateTime(param.enddate)) : defaultStart
}

interface FilterDefaults {
  /** The default period is from this many days ago until today. Without `days`, the list has no default period. */
  days?: number
  [key: string]: unknown
}

/**
 * Creates the filter of a list. The initial values come from `pageParam` (the parameters that the page was opened
 * with), else from `defaults`, else from the rows.
 */
export function createFilter(
  rows: FilterRow[],
  { days, ...defaults }: FilterDefaults = {},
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
  const defaultDaysAgo: Filter['defaultDaysAgo'] =
    days === undefined ? {} : { startdate: days, enddate: 0 }
  const filter: Filter = reactive({ rows, param, names: {}, defaultDaysAgo })
  applyPageParam(filter, pageParam)
  updateDefaultDates(filter)
  return filter
}

function applyPageParam(
  { param, names, defaultDaysAgo }: Filter,
  pageParam: Record<string, unknown>,
) {
  for (const [key, value] of Object.entries(pageParam)) {
    if (!value || key === 'type') continue
    const isRecordName = key.endsWith('_name')
    if (isRecordName) {
      // For example, `client_name` is the name of the record whose id is in `client_id`.
      const idKey = key.replace(/name$/, 'id')
      names[idKey] = String(value)
    } else {
      param[key] = value
      delete defaultDaysAgo[key]
    }
  }
}
