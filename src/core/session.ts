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

/** A sales promotion in force. */
export interface Promotion {
  id: number
  name?: string
  /** The weekdays on which it applies: Monday 1, Tuesday 2, up to Sunday 64. */
  promoteweek: number
  /** The member cards it is limited to; 0 stands for a bill without a card. */
  card_type_ids?: (number | string)[] | null
  /** Which goods it covers: all, or classes, brands, tags or wares of `rangevalue`. */
  rangemode: number
  rangevalue?: { id: number | string }[] | null
  promotemode: number
  /** A discount or price, or tiers. */
  promotevalue: number | string | PromotionTier[]
}

/** From `value1` on, the discount, price or amount off in `value2`, or gifts. */
export interface PromotionTier {
  value1: number | string
  value2?: number | string
  give?: PromotionGift[]
}

export interface PromotionGift {
  ware_id: number
  prop_value_id: string
  prop_value_name: string
  quantity: number
}
