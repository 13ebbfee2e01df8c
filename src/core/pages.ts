/**
 * The pages of the page table by name: what each is opened with, and with what it closes once something
 * was chosen or done there. The page's component is given all of `param`; `form` stays with the page's form,
 * for its header and for who reads it there. The room that owns a page adds it here (`declare module`).
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- filled by the rooms
export interface Pages {}

export type PageName = keyof Pages
type MemberOf<Page, Member extends string> =
  Page extends Record<Member, infer Value> ? Value : object
export type ComponentParamOf<Name extends PageName> = MemberOf<Pages[Name], 'param'>
export type ParamOf<Name extends PageName> = ComponentParamOf<Name> & MemberOf<Pages[Name], 'form'>
export type ResultOf<Name extends PageName> = MemberOf<Pages[Name], 'result'>

/** What an opener hands to a page; further keys belong to the page itself. */
export interface PageParam {
  /** Name of an application form, or with `dyncMode` of a row of the page table. */
  page?: string
  dyncMode?: boolean
  /** The page needs a signed-in operator. */
  checkLogin?: boolean
  title?: string
  /** The start address asks for it. */
  isStart?: boolean
  /** Called once with what the page closed with; not when it was left by the back key. */
  callback?: (result?: PageResult) => void
  [key: string]: unknown
}

/** What a page closes with; nothing when it was cancelled. Some pickers answer `value` in place of `data`. */
export interface PickerResult<T = unknown> {
  success: boolean
  data?: T
  value?: unknown
  /** What else a page answers. */
  [key: string]: unknown
}

/** For an opener that wants to know when something was done, also on a page that was left meanwhile. */
export const onDone = (run: () => unknown) => (result?: PageResult) =>
  void (result?.success && run())

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each page has its own result, which its opener knows
export type PageResult = PickerResult<any> | undefined
