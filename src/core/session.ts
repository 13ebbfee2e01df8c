/** What the user check tells of the signed-in operator, the company and its app. */
export interface Operator {
  id?: number
  name?: string
  longname?: string
  isadmin?: number
  head_pic?: string
  storename?: string
  accountname?: string
  balancesumto?: number
  wx_open_id?: string
  mn_open_id?: string
  tenant_app?: OperatorApp[]
  linker?: ClientLinker[]
}

/** One of the tenant apps an operator may work in. */
export interface OperatorApp {
  id: number
  tenant_name: string
  app_name: string
  app_no: string
}

export interface Tenant {
  id?: number
  name?: string
}

export interface TenantApp {
  id?: number
  app_name?: string
  app_no?: string
  service_tel?: string
  app_ad?: string
}

export interface ClientLinker {
  id: number
  company: string
  linkman: string
  tel: string
  areacode: string
  province: string
  city: string
  county: string
  address: string
  ismain: number
}

export type SystemSettings = Record<string, unknown>
