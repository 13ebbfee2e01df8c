/**
 * Types of the pages in the page table, by page name. A page can have three members:
 * - `param`: parameters that are passed on to the page's component,
 * - `form`: parameters that only the page's form reads, for the header for example,
 * - `result`: what the page returns when something was chosen or done there.
 * The layer that owns a page adds it here (`declare module`).
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- filled by higher layers
export interface Pages {}

export type PageName = keyof Pages
type MemberOf<Page, Member extends string> =
  Page extends Record<Member, infer Value> ? Value : object
export type ComponentParamOf<Name extends PageName> = MemberOf<Pages[Name], 'param'>
export type ParamOf<Name extends PageName> = ComponentParamOf<Name> & MemberOf<Pages[Name], 'form'>
export type ResultOf<Name extends PageName> = MemberOf<Pages[Name], 'result'>

/** Parameters for opening a page. Keys that are not listed here are passed on to the page. */
export interface PageParam {
  /** Name of an application form or, with `dyncMode`, of an entry in the page table. */
  page?: string
  dyncMode?: boolean
  /** The page is for signed-in users only. */
  checkLogin?: boolean
  title?: string
  /** The page was requested by the address with which the client was opened. */
  isStart?: boolean
  /** Called once with the page's result. Not called if the user goes back and there is no result. */
  callback?: (result?: PageResult) => void
  [key: string]: unknown
}

/** What a page returns, for example the record that the user chose. Some pages return `value` instead of `data`. */
export interface PickerResult<T = unknown> {
  success: boolean
  data?: T
  value?: unknown
  /** Further results of the page. */
  [key: string]: unknown
}

/** Creates a `callback` for `PageParam` that calls `run` only if the page reports success, e.g. after a save. */
export const ifSuccessful = (run: () => unknown) => (result?: PageResult) => {
  if (result?.success) run()
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each page has its own result, which its opener knows
export type PageResult = PickerResult<any> | undefined
