import type { Promotion, SystemSettings, TenantApp } from '@/core/session'
import type { ServerParam } from '@/core/protocol'
import type { Basic, CheckListRow, CheckPacket, CheckRow, StoredCart } from '@/server/contract'
import type { Shop } from './customers/shop'
import type { Hold } from './hold'
import type { Bill } from './ledger/bill'

/** A person who can sign in, as staff of some companies or as a customer of others. */
export interface Person {
  id: number
  mobile: string
  name: string
  password: string
  wx_open_id?: string
  mn_open_id?: string
  memberships: Membership[]
  /** The companies that this person buys from, each with the id of their customer record there. */
  customerOf: { companyId: number; client_id: number }[]
}

/** A staff member's rights and settings in one company. */
export interface Membership {
  companyId: number
  isadmin: boolean
  /** Ids of the rights that this person has. The real server sends some of them as text. */
  limit: (number | string)[]
  settings: Record<string, string>
}

/** The basic records of one company, by basic type. Partners of all kinds share the list of KVS_BASICTYPE_CLIENT. */
export type Records = Record<number, Basic[]>

/** A stock check as the server stores it. Its rows have the ids of their goods, not the goods' records. */
export interface Check extends Omit<CheckPacket, 'billid' | 'detail'> {
  createtime: number
  creator_id: number
  creator_name: string
  detail: Omit<CheckRow, 'ware'>[]
  result: NonNullable<CheckListRow['result']>
}

/** A company with its app, its settings and all its data. */
export interface Company {
  id: number
  tenant: { id: number; name: string }
  app: TenantApp & { id: number; app_no: string }
  app_id: number
  system: SystemSettings
  /** The type of special prices: PRICE_TYPE_STEP (by quantity) or PRICE_TYPE_CLIENT_KIND (by customer grade). */
  pricetype: number
  records: Records
  /** In the order of posting, on which the average cost of goods depends. */
  bills: Bill[]
  checks: Check[]
  /** Bill numbers reserved for a person who is writing a bill. Maps a number (see `numberKey`) to the person's id. */
  numbers: Map<string, number>
  /** If several cover the same goods, the first whose conditions are met applies. */
  promotions: Promotion[]
  shop: Shop
}

/** A signed-in staff member of a company. */
export interface StaffSession {
  kind: 'staff'
  token: string
  person: Person
  company: Company
}

/** A signed-in customer. `client` is the company's record of this customer. */
export interface CustomerSession {
  kind: 'customer'
  token: string
  person: Person
  client: Basic
  company: Company
}

export type Session = StaffSession | CustomerSession

/** A stored cart. `owner` identifies the company and user it belongs to; it is empty if nobody was signed in. */
export interface CartEntry {
  key: string
  owner: string
  /** The token of the sign-in that stored the cart last. */
  token?: string
  cart: StoredCart
}

/** Ordered by a test: the responses to a method fail, get lost or are delayed. */
export interface FaultOrder {
  method: string
  /** How many calls are affected; all if absent. */
  times?: number
  delay?: number
  /** Keeps the response back until the test releases it. */
  hold?: Hold
  /** The HTTP status of the response. */
  status?: number
  /** Sent instead of carrying out the method, e.g. an HTML error page. */
  body?: string
  /** The response is lost. This does not change whether the method is carried out. */
  lost?: true
  error_code?: number
  msg?: string
  /**
   * Turns the method into an asynchronous job. When the client polls the job, it gets these states one by one
   * (below 0: error codes), then the result.
   */
  job?: number[]
}

export interface LoggedRequest {
  time: number
  body: Partial<ServerParam> & { [key: string]: unknown }
}

/** All data of the server. Each browser test has a world of its own, so that tests do not affect each other. */
export interface World {
  /** The origin under which the client reaches this server. Links to the pay page need it. */
  origin: string
  people: Person[]
  companies: Company[]
  tokens: Map<string, Session>
  /** The cart that was stored last comes first. */
  carts: CartEntry[]
  /** The payment that each open pay page is for, by the key in the page's address. */
  payments: Map<string, { company: Company; billid: number }>
  jobs: Map<string, { token?: string | null; steps: number[]; result: unknown }>
  smsCodes: Map<string, string>
  /** People who are registering, by the token of their registration. */
  registrants: Map<string, Person>
  faultOrders: FaultOrder[]
  holds: Hold[]
  log: LoggedRequest[]
  nextId: number
}

export const companyOf = (world: World, companyId: number) =>
  world.companies.find(({ id }) => id === Number(companyId))!

export const membershipOf = ({ person, company }: Pick<StaffSession, 'person' | 'company'>) =>
  person.memberships.find(({ companyId }) => companyId === company.id)!
