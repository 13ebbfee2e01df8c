import { getCookie, setCookie } from '@/core/comDriver'
import type { ClientLinker } from '@/core/session'
import type { OrderedWare } from './cart'
import type { OrderRecord } from './orderRecord'

/** An order that has gone out. */
export interface SentOrder {
  /** When it went out: no two orders of a cart do at once. */
  time: number
  /** The page that has sent it. */
  page: string
  record: OrderRecord
  /** Where it goes, as that was shown. */
  address: Partial<ClientLinker>
  /** What leaves the cart once it was made. */
  goods: OrderedWare[]
  /** The orders that the customer had before. */
  before: number[]
  /** The order that was made of it, as far as that is known. */
  id?: number
}

/** So many are kept. Those that were made are not taken for others, and tell their page so. */
const KEPT = 20
/** A request can be on its way for minutes, also when the client that has sent it is gone. */
const PATIENCE = 10 * 60 * 1000

/** The last orders that went out from a cart, as the device keeps them; the client may end before one was answered. */
export class SentOrders {
  constructor(readonly place: string) {}

  get list() {
    return (getCookie(this._key) ?? []) as SentOrder[]
  }

  /** Of some it is not known what has become of them. */
  get hasLost() {
    return this.list.some(({ id }) => !id)
  }

  /** Keeps an order as far as it is known by now. */
  note(order: SentOrder) {
    this._keep([...this._without(order), order])
  }

  drop(order: SentOrder) {
    this._keep(this._without(order))
  }

  /** None of the lost ones was made: what is that old won't be any more. */
  dropOld() {
    this._keep(this.list.filter(({ id, time }) => id || time > Date.now() - PATIENCE))
  }

  get _key() {
    return `${this.place}_orders`
  }

  _without({ time }: SentOrder) {
    return this.list.filter((order) => order.time !== time)
  }

  _keep(list: SentOrder[]) {
    setCookie(this._key, list.slice(-KEPT))
  }
}
