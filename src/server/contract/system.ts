/*
 * Types only, with no code at run time: the shape of a designed page, and a map that pairs each
 * server method's data with its result.
 */
import type { Done, Method } from '@/core/protocol'

/** A page that the company has designed on the server. */
export interface WebPageConfig {
  content?: { title?: string; controls?: PageControlConfig[] }
}

export interface PageControlConfig {
  type: string
  left?: { type: string }
  right?: { type: string }
  right2?: { type: string }
  right3?: { type: string }
  title?: { type: string; title?: string }
  /**
   * Controls may carry further fields. They are `unknown`, so code must check their type before
   * using them.
   */
  [key: string]: unknown
}

export interface PageLink {
  type: string
  id: number
}

export interface SystemMethods {
  /**
   * The result can be `null`, so callers must check it before they read `content`.
   */
  getWebPage: Method<{ page_id: number }, WebPageConfig | null>
  /**
   * The value is text here and in `setSystem`, so numbers and flags need converting in both
   * directions.
   */
  getSystem: Method<{ name: string; tenant_operator_id: number }, string>
  getSystems: Method<object, unknown>
  getSystemsByName: Method<{ names: string[] }, unknown>
  getAppSystems: Method<{ app: unknown }, unknown>
  setSystem: Method<{ name: string; value: string }, Done>
  setSystems: Method<object, Done>
  saveGridConfig: Method<{ formid: string; gridid: string; data: unknown }, Done>
  initOver: Method<{ state: number }, Done>
  systemRebuild: Method<
    {
      password: string
      init: boolean
      draft: boolean
      ware: boolean
      client: boolean
      card: boolean
    },
    Done
  >
  /** Takes a list of names and returns the value of each. */
  getParams: Method<string[], Record<string, unknown>>
}
