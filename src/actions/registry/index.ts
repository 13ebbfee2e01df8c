import { ACTION_TYPE_REPORT } from '@/core/constants'
import { basicRecords } from './basic'
import { billEditors, billLists } from './bills'
import { reports } from './reports'
import { record, type ActionRecord } from './row'
import { tools } from './tools'

export type { ActionRecord }
export { getBasicAction, type ActionWord } from './basic'
export { billEditors }

/** All actions by id. */
export const createRegistry = (): Record<number, ActionRecord> =>
  Object.fromEntries(
    [
      ...basicRecords(),
      ...billEditors.map(([billtype, title, page]) =>
        record([billtype, title, page, { billtype }]),
      ),
      ...[...reports, ...billLists].map((row) => record(row, ACTION_TYPE_REPORT)),
      ...tools.map((row) => record(row)),
    ].map((action) => [action.id, action]),
  )
