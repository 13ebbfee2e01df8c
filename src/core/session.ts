/** The signed-in user. The server returns this record when the client asks who is signed in. */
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

/** An app that the user may open, e.g. the sales app of one of the companies for which the user works. */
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

/** A sales promotion, such as a discount on some weekdays or a gift from a certain quantity on. */
export interface Promotion {
  id: number
  name?: string
  /** Bit mask of the weekdays on which the promotion applies: Monday is 1, Tuesday 2, Sunday 64. */
  promoteweek: number
  /**
   * Only customers with these types of member cards get the promotion. 0 stands for customers without a card. If the
   * list is missing, all customers get the promotion.
   */
  card_type_ids?: (number | string)[] | null
  /** Which goods the promotion covers: all, or the categories, brands, tags or goods in `rangevalue`. */
  rangemode: number
  rangevalue?: { id: number | string }[] | null
  promotemode: number
  /** A discount or a price for all quantities, or a list of tiers that depend on the quantity or amount. */
  promotevalue: number | string | PromotionTier[]
}

/** From the quantity or amount `value1` on, the customer gets a discount or price (`value2`), or gifts (`give`). */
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
