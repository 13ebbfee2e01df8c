import type { WeiXinSignature } from '@/core/platform/weixin'
import type {
  Operator,
  OperatorApp,
  Promotion,
  SystemSettings,
  Tenant,
  TenantApp,
} from '@/core/session'
import type { Done, Method } from '@/core/protocol'

/** The request of a sign-in. Unlike in other requests, the fields are not inside a `data` field. */
export interface LoginParam {
  method: 'login'
  mode: number
  /** `name`, or `name@company number` for a user in several companies. */
  name: string
  password: string
  version: string
  app_id: number
  tenant_app_id: number
  open_id: string
}

export interface SignIn {
  token: string
  tenant_app_id: number
}

export type { OperatorApp }

export interface CheckUserParam {
  cart_key: string | null
  tenant_app_id: number
  open_id?: string
  plugs: string[]
}

export interface CheckUserResult {
  tenant_operator?: Operator
  tenant?: Tenant
  tenant_app?: TenantApp
  system?: SystemSettings
  bank?: unknown[]
  promote?: Promotion[]
  /** Ids of the rights, some of them as text. */
  limit?: (number | string)[]
  /** The ids of the tiles chosen for the home tab, as a list or as JSON text. */
  m_main_config?: number[] | string
  cartdata?: StoredCart
}

/** A cart as it is stored on the server. The server returns `data` as it was sent, but without ordered goods. */
export interface StoredCart {
  data: unknown[]
  quantity: number
  sumto: number
  retailsumto: number
  time: number
  version: string
}

export interface SessionMethods {
  checkUser: Method<CheckUserParam, CheckUserResult>
  setCart: Method<{ tenant_app_id: number; id: string; cart: StoredCart }, Done>
  kvsGetWxSign: Method<{ url: string }, WeiXinSignature>
  wxThirdBand: Method<{ mini: number; open_id: string }, Done>
}
