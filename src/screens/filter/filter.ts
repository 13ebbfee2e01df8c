import { reactive } from 'vue'
import type { FilterRow } from './rows'

/** What a list is narrowed by. */
export interface Filter {
  /** The lines of its panel. */
  rows: FilterRow[]
  /** What the server is asked with. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each list has parameters of its own
  param: Record<string, any>
  /** What the picked records are called, by their parameters. */
  names: Record<string, string | undefined>
}

/** The filter that a list opens with; what its page was opened with stands over the list's own values. */
export function createFilter(
  rows: FilterRow[],
  own: object = {},
  page: Record<string, unknown> = {},
): Filter {
  const param: Filter['param'] = {
    showClass: false,
    paramLeftCaption: '',
    paramCenterCaption: '筛选条件',
    paramRightCaption: '确定',
    ...Object.fromEntries(rows.map(({ key, initial = 0 }) => [key, initial])),
    ...own,
  }
  const names: Filter['names'] = {}
  for (const [key, value] of Object.entries(page)) {
    if (!value || key === 'type') continue
    if (key.endsWith('_name')) names[key.replace(/name$/, 'id')] = String(value)
    else param[key] = value
  }
  return reactive({ rows, param, names })
}
