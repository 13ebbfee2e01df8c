import { ACTION_TYPE_REPORT } from '@/core/constants'
import { createBasicActions } from './basic'
import { billEditors, billLists } from './bills'
import { reports } from './reports'
import { createAction, type ActionRecord } from './row'
import { tools } from './tools'

export type { ActionRecord }
export { getBasicAction, type RecordOperation } from './basic'
export { billEditors }

/** All actions by id. */
export const createRegistry = (): Record<number, ActionRecord> =>
  Object.fromEntries(
    [
      ...createBasicActions(),
      ...billEditors.map(([billtype, title, page]) =>
        createAction([billtype, title, page, { billtype }]),
      ),
      ...[...reports, ...billLists].map((row) => createAction(row, ACTION_TYPE_REPORT)),
      ...tools.map((row) => createAction(row)),
    ].map((action) => [action.id, action]),
  )
