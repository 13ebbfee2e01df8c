/*
 * Joins the record, bill, report and tool tables into one lookup table, which `runAction` uses to
 * find an action's page and parameters.
 */
import { ACTION_TYPE_REPORT } from '@/core/constants'
import { createRecordActions } from './basic'
import { billEditors, billLists } from './bills'
import { reports } from './reports'
import { createAction, type ActionRecord } from './row'
import { tools } from './tools'

export type { ActionRecord }
export { getBasicAction, type RecordOperation } from './basic'
export { billEditors }

/** Creates the table of all actions. Its keys are the ids of the actions. */
export function createActionRegistry(): Record<number, ActionRecord> {
  // The type of a bill doubles as the id of the action that edits it.
  const editorActions = billEditors.map(([billtype, title, page]) =>
    createAction([billtype, title, page, { billtype }]),
  )
  const reportActions = [...reports, ...billLists].map((row) =>
    createAction(row, ACTION_TYPE_REPORT),
  )
  const toolActions = tools.map((row) => createAction(row))
  const actions = [...createRecordActions(), ...editorActions, ...reportActions, ...toolActions]
  // If an id occurs twice, the later record replaces the earlier one without an error, so the
  // order of the groups above decides which one stays.
  return Object.fromEntries(actions.map((action) => [action.id, action]))
}
