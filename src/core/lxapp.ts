import type { Event } from './event'
import type { PageParam, PageResult } from './pages'
import type { Operator, Promotion, SystemSettings, Tenant, TenantApp } from './session'

/**
 * The application object: the sign-in state, the start parameters, and the services that live as long as the page.
 * Higher layers add the services they own to this type (`declare module`); start-up sets them.
 */
export interface LxApp {
  event: Event

  /** The signed-in user, the company and its app. Missing before the first user check and after a sign-out. */
  operator?: Operator
  tenant?: Tenant
  tenant_app?: TenantApp
  isLogin: boolean
  /** Signs the user out on this device and clears what is kept in memory for that user. */
  leave: () => void
  /** Set while a user check runs. Resolves when the check has ended. */
  userKnown?: Promise<void>
  /** True if the last user check got no response. A sign-in that is stored on the device may still be valid then. */
  userUnanswered?: boolean
  /** Runs a user check: asks the server who is signed in. */
  checkUser: () => Promise<void>
  /** The account name that was used to sign in on this tab. Another tab may use another account. */
  account: string
  system?: SystemSettings
  bank?: unknown[]
  /** The current sales promotions. If several promotions cover the same goods, the first promotion applies. */
  promote?: Promotion[]
  /** The user's rights: the ids of the actions that the user may run, as sent by the server. */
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

  /** Opens a page. Resolves when the page is closed. Prefer `showPage` and `openPage` of `appDriver`. */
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
    /** The same object as the export `lxapp`, for use in the browser console and the browser tests. */
    lxapp?: LxApp
  }
}
