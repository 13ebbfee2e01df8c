import type { Promotion, SystemSettings, TenantApp } from '@/core/session'
import type { ServerParam } from '@/core/protocol'
import type { Basic, CheckListRow, CheckPacket, CheckRow, StoredCart } from '@/server/contract'
import type { Shop } from './customers/shop'
import type { Hold } from './hold'
import type { Bill } from './ledger/bill'

/** Somebody who can sign in: where they work, and where they buy. */
export interface Person {
  id: number
  mobile: string
  name: string
  password: string
  wx_open_id?: string
  mn_open_id?: string
  memberships: Membership[]
  /** Which customer they are, of each company that they buy from. */
  customerOf: { companyId: number; client_id: number }[]
}

/** What somebody may do in a company that they work for. */
export interface Membership {
  companyId: number
  isadmin: boolean
  /** Rights; a real server sends some as text. */
  limit: (number | string)[]
  settings: Record<string, string>
}

/** The basic records of one company, by basic type; partners of every kind lie together. */
export type Records = Record<number, Basic[]>

/** A stock check as the server keeps it; the goods of its rows are those of the company. */
export interface Check extends Omit<CheckPacket, 'billid' | 'detail'> {
  createtime: number
  creator_id: number
  creator_name: string
  detail: Omit<CheckRow, 'ware'>[]
  result: NonNullable<CheckListRow['result']>
}

/** One company's app with all its data. */
export interface Company {
  id: number
  tenant: { id: number; name: string }
  app: TenantApp & { id: number; app_no: string }
  app_id: number
  system: SystemSettings
  /** The kind of special price that its goods have: in steps, or for grades of customers. */
  pricetype: number
  records: Records
  /** In the order in which they were posted. */
  bills: Bill[]
  /** Counts of the stores. */
  checks: Check[]
  /** Bill numbers given out, and to whom. */
  numbers: Map<string, number>
  /** In the order in which they apply. */
  promotions: Promotion[]
  shop: Shop
}

/** Somebody at work for a company. */
export interface StaffSession {
  kind: 'staff'
  token: string
  person: Person
  company: Company
}

/** Somebody who buys from a company, with its record of them. */
export interface CustomerSession {
  kind: 'customer'
  token: string
  person: Person
  client: Basic
  company: Company
}

export type Session = StaffSession | CustomerSession

/** A cart as it was stored last, and whose it is: a company and an operator's, or nobody's. */
export interface CartEntry {
  key: string
  owner: string
  /** The sign-in that has stored it. */
  token?: string
  cart: StoredCart
}

/** How the answers to a method are to go wrong, or slowly, for so many calls. */
export interface FaultOrder {
  method: string
  /** How many calls it holds for; for good when absent. */
  times?: number
  delay?: number
  /** Where the answer waits until the test lets it go. */
  hold?: Hold
  /** The HTTP status. */
  status?: number
  /** A body in place of the reply, as an error page has one. */
  body?: string
  /** The method is carried out, but its answer never arrives. */
  lost?: true
  error_code?: number
  msg?: string
  /** The states that a job answers before its result: numbers of `state`, or an error code below 0. */
  job?: number[]
}

export interface LoggedRequest {
  time: number
  body: Partial<ServerParam> & { [key: string]: unknown }
}

/** Everything the server knows. Each browser test has a world of its own. */
export interface World {
  /** Where the client finds this server's pages. */
  origin: string
  people: Person[]
  companies: Company[]
  tokens: Map<string, Session>
  /** The one stored last comes first. */
  carts: CartEntry[]
  /** What the open pay pages are about, by their keys. */
  payments: Map<string, { company: Company; billid: number }>
  jobs: Map<string, { token?: string | null; steps: number[]; result: unknown }>
  smsCodes: Map<string, string>
  /** People on the way to a company, by the token of their registration. */
  registrants: Map<string, Person>
  faultOrders: FaultOrder[]
  holds: Hold[]
  log: LoggedRequest[]
  nextId: number
}

export const companyOf = (world: World, app: number) =>
  world.companies.find(({ id }) => id === Number(app))!

export const membershipOf = ({ person, company }: Pick<StaffSession, 'person' | 'company'>) =>
  person.memberships.find(({ companyId: app }) => app === company.id)!
