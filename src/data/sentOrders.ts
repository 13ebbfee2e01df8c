import { getCookie, setCookie } from '@/core/comDriver'
import type { ClientLinker } from '@/core/session'
import { askSource } from '@/server'
import { askAddresses } from './addresses'
import type { OrderedWare } from './cart'
import { isSentTo, matchesRecord, type OrderRecord } from './orderRecord'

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
  /** The newest order that the customer had before. */
  before: number
  /** The order that was made of it, as far as that is known. */
  id?: number
}

/** So many are kept. Those that were made are not taken for others, and tell their page so. */
const MAX_STORED = 20
/** A request can be on its way for minutes, also when the client that has sent it is gone. */
const UNCONFIRMED_TIMEOUT = 10 * 60 * 1000

/** The last moment that a date can name: the phone's own clock may be days behind. */
const LATEST_DATE = 2 ** 31 - 1

/** The last orders of the customer, the newest first; who is new may have no list of them. */
export async function loadRecentOrders() {
  const page = { startdate: 0, enddate: LATEST_DATE, pageid: 0, pagesize: 30 }
  return (await askSource('orderlist', page)).list?.detail ?? []
}

/** The last orders that went out from a cart, as the device keeps them; the client may end before one was answered. */
export class SentOrders {
  constructor(readonly key: string) {}

  get list() {
    return (getCookie(this.key) ?? []) as SentOrder[]
  }

  /** Of some it is not known what has become of them. */
  get hasUnconfirmed() {
    return this.list.some(({ id }) => !id)
  }

  /** Keeps an order as far as it is known by now. */
  store(order: SentOrder) {
    this.remove(order)
    this._storeList([...this.list, order])
  }

  remove({ time }: SentOrder) {
    this._storeList(this.list.filter((order) => order.time !== time))
  }

  /** One of the lost orders that was made after all: the customer has a new order that says all of it. */
  async findUnconfirmed(): Promise<SentOrder | undefined> {
    if (!this.hasUnconfirmed) return
    for (const { id, billtype } of await loadRecentOrders()) {
      const { list } = this
      const candidates = list.filter((order) => !order.id && order.before < id)
      if (!candidates.length || list.some((order) => order.id === id)) continue
      const bill = await askSource('bill', { billtype, billid: id })
      for (const order of candidates.filter(({ record }) => matchesRecord(bill, record))) {
        const { address } = order
        // It may have been put right on another phone meanwhile.
        const currentAddress = async () =>
          (await askAddresses()).find((entry) => entry.id === address.id)
        if (isSentTo(bill, address) || isSentTo(bill, await currentAddress()))
          return { ...order, id }
      }
    }
    // What is that old won't be made any more.
    this._storeList(
      this.list.filter(({ id, time }) => id || time > Date.now() - UNCONFIRMED_TIMEOUT),
    )
  }

  _storeList(list: SentOrder[]) {
    setCookie(this.key, list.slice(-MAX_STORED))
  }
}
