import { ACTION_TYPE_EDIT } from '@/core/constants'

/** What an action is called, which page shows it and what that page is opened with. */
export interface ActionRecord {
  id: number
  title: string
  param: ActionParam
}

export interface ActionParam {
  actiontype: number
  /** Absent on rows that are rights only. */
  m_page?: string
  dyncMode?: true
  basictype?: number
  subtype?: number
  accounttype?: number | number[]
  billtype?: number
  billstate?: number
}

export type PageKeys = Omit<ActionParam, 'actiontype' | 'm_page' | 'dyncMode'>
export type ActionRow = [id: number, title: string, page?: string, keys?: PageKeys]

export const createAction = (
  [id, title, page, keys]: ActionRow,
  actiontype = ACTION_TYPE_EDIT,
): ActionRecord => ({
  id,
  title,
  param: { actiontype, ...(page && { m_page: page, dyncMode: true }), ...keys },
})
