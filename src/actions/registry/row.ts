import { ACTION_TYPE_EDIT } from '@/core/constants'

/** Something that users can do if they have the right. Most actions open a page with the parameters in `param`. */
export interface ActionRecord {
  id: number
  title: string
  param: ActionParam
}

export interface ActionParam {
  actiontype: number
  /** The name of the page. Missing if the action is only a permission that users can be given. */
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

export function createAction(
  [id, title, page, keys]: ActionRow,
  actiontype = ACTION_TYPE_EDIT,
): ActionRecord {
  const pageParam = page ? { m_page: page, dyncMode: true as const } : {}
  return { id, title, param: { actiontype, ...pageParam, ...keys } }
}
