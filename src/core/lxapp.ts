import type { Event } from './event'
import type { PageParam, PageResult } from './pages'
import type { Operator, Promotion, SystemSettings, Tenant, TenantApp } from './session'

/**
 * The application object: who is signed in, the parameters from the URL, and services such as the event bus. It exists
 * once and is lost when the browser reloads the client. Other folders add their own services to this type with
 * `declare module`.
 */
export interface LxApp {
  event: Event

  /** The signed-in user. While nobody is signed in, this record is missing or has no `id`. */
  operator?: Operator
  /** The current company. */
  tenant?: Tenant
  /** The company's app, e.g. its name and the phone number of the customer service. */
  tenant_app?: TenantApp
  isLogin: boolean
  /** Signs the user out on this device and clears what is kept in memory for that user. */
  leave: () => void
  /** Asks the server who is signed in ("user check"). */
  checkUser: () => Promise<void>
  /** Only set during a user check. Resolves after it is known who is signed in, or after the check has failed. */
  userKnown?: Promise<void>
  /** True if the last `checkUser` got no response. A sign-in that is stored on the device may still be valid then. */
  userUnanswered?: boolean
  /** The account name with which the user has signed in. Another browser tab may use another account. */
  account: string
  system?: SystemSettings
  bank?: unknown[]
  /** The company's sales promotions. If several cover the same goods, the first whose conditions are met applies. */
  promote?: Promotion[]
  /** The user's rights, as ids of actions. Administrators may run all actions, whatever this list contains. */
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

  /** Use `showPage` in `appDriver` instead, which also asks the user to sign in if necessary. */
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
  /** Names of the open pages. The last one is on top. */
  readonly pages: readonly string[]
  /** Goes one step back, as the phone's back key does. Returns false if there is nothing to go back to. */
  back: () => boolean
}

/** The one application object. Start-up fills it before the first page opens. */
export const lxapp = {} as LxApp

declare global {
  interface Window {
    /** The same object as the export `lxapp`, for use in `index.html`, the browser console and the browser tests. */
    lxapp?: LxApp
  }
}
