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

/** Sent bare, without the envelope. */
export interface LoginParam {
  method: 'login'
  mode: number
  /** `name` or, in one of several companies, `name@number`. */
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
  /** Rights; some ids come as text. */
  limit?: (number | string)[]
  /** The chosen home tiles, as a list or as its JSON text. */
  m_main_config?: number[] | string
  cartdata?: StoredCart
}

/** A cart as the server keeps it; what its goods look like is the client's business. */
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
