import type { Event } from './event'
import type { PageParam, PageResult } from './pages'
import type { Operator, Promotion, SystemSettings, Tenant, TenantApp } from './session'

/**
 * The application object: the sign-in state, the start parameters and the services that live as long
 * as the page. The rooms above add the services they own to this type (`declare module`), and start-up
 * puts them in.
 */
export interface LxApp {
  event: Event

  /** The signed-in operator with company and app; none before the first user check and after a sign-out. */
  operator?: Operator
  tenant?: Tenant
  tenant_app?: TenantApp
  isLogin: boolean
  /** Ends the sign-in on this device; nothing of the operator stays. */
  leave: () => void
  /** There while a user check runs; settles when it has told who is signed in. */
  userKnown?: Promise<void>
  /** The last user check had no answer: a stored sign-in may hold all the same. */
  userUnanswered?: boolean
  /** Asks the server who is signed in. */
  checkUser: () => Promise<void>
  /** The account name that this tab signed in with; another tab may have another. */
  account: string
  system?: SystemSettings
  bank?: unknown[]
  /** The promotions in force, in the order in which they apply. */
  promote?: Promotion[]
  /** The operator's rights: action ids as the server sent them. */
  limit?: (number | string)[]

  debug: number
  app_id: number
  tenant_app_id: number
  tenant_app_no?: string
  invite_no?: string
  default_page: string
  must_login: boolean
  open_id?: string
  /** Root font size in px. */
  rem: number

  /** Opens a page form; the page has gone when the promise settles. Throws for an unknown application form. */
  openPage: (param: PageParam) => Promise<PageResult>
  view: { main: PageView }

  showLoading: (message?: string) => void
  hideLoading: () => void
  showError: (message: string) => Promise<void>
  showTip: (message: string, seconds?: number, onClose?: () => void) => void
  hideTip: () => void
  showAsk: (message: string, title?: string) => Promise<boolean>
  wxmnAutoLogin: () => Promise<void>
}

export interface PageView {
  /** The names of the open pages, the lowest first. */
  readonly pages: readonly string[]
  /** One step back, as the phone's back key does it; false when there is none. */
  back: () => boolean
}

/** The one application object; start-up fills it before the first page opens. */
export const lxapp = {} as LxApp

declare global {
  interface Window {
    /** For the console and the browser tests. */
    lxapp?: LxApp
  }
}
