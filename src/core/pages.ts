/**
 * The types of the pages, by page name. They can have three members:
 * - `param`: parameters for the Vue component that shows the content of the page,
 * - `form`: parameters that this component does not get as props, e.g. the title in the page header,
 * - `result`: what the page returns when something was chosen or done there.
 * The folders that contain the pages add them here with `declare module`.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- other folders add the pages
export interface Pages {}

export type PageName = keyof Pages
type MemberOf<Page, Member extends string> =
  Page extends Record<Member, infer Value> ? Value : object
export type ComponentParamOf<Name extends PageName> = MemberOf<Pages[Name], 'param'>
export type ParamOf<Name extends PageName> = ComponentParamOf<Name> & MemberOf<Pages[Name], 'form'>
export type ResultOf<Name extends PageName> = MemberOf<Pages[Name], 'result'>

/** The parameters that all pages have in common. */
export interface PageParam {
  page?: string
  /** True for the pages that `Pages` lists. Missing for the few other pages, such as 'main' and 'login'. */
  dyncMode?: boolean
  /** The page is for signed-in users only. If nobody is signed in, the user is asked to sign in. */
  checkLogin?: boolean
  title?: string
  /** True if the page opens because the URL of this web app names the page, e.g. in a shared link. */
  isStart?: boolean
  /**
   * Called once after the page has closed, with the page's result or with undefined. Not called if the user leaves with
   * the back key and there is no result.
   */
  callback?: (result?: PageResult) => void
  [key: string]: unknown
}

/** What a page returns, for example the record that the user chose. Some pages return `value` instead of `data`. */
export interface PickerResult<T = unknown> {
  success: boolean
  data?: T
  value?: unknown
  [key: string]: unknown
}

/** Creates a `callback` for `PageParam` that calls `run` only if the page reports success, e.g. after a save. */
export const ifSuccessful = (run: () => unknown) => (result?: PageResult) => {
  if (result?.success) run()
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each page has its own result, which its opener knows
export type PageResult = PickerResult<any> | undefined
