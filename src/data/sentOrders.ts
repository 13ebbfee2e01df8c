import { getCookie, setCookie } from '@/core/comDriver'
import type { ClientLinker } from '@/core/session'
import { askSource } from '@/server'
import type { CustomerBill } from '@/server/contract'
import { askAddresses } from './addresses'
import type { OrderedWare } from './cart'
import { isSentTo, matchesRecord, type OrderRecord } from './orderRecord'

/** An order that was sent, as it is stored on the device. */
export interface SentOrder {
  /** When the order was sent. Serves as its id, since only one order of a cart is sent at a time. */
  time: number
  /** The `pageId` of the page that has sent the order. */
  page: string
  record: OrderRecord
  /** The delivery address, as the page has shown it. */
  address: Partial<ClientLinker>
  /** The goods to remove from the cart once the order is confirmed. */
  goods: OrderedWare[]
  /** Id of the newest order that the customer had before this one was sent. */
  before: number
  /** Id of the order on the server; missing while the order is unconfirmed. */
  id?: number
}

/**
 * How many orders are stored. Confirmed ones are kept too: their pages must not send them again, and they must not be
 * taken for the result of another order.
 */
const MAX_STORED = 20
/**
 * How long an unconfirmed order is looked for. A request can take minutes to arrive, even after the client was closed.
 */
const UNCONFIRMED_TIMEOUT = 10 * 60 * 1000

/** The latest possible date, since the phone's clock may be days behind. */
const LATEST_DATE = 2 ** 31 - 1

/** The customer's latest orders, newest first. The server may send no list to new customers. */
export async function loadRecentOrders() {
  const page = { startdate: 0, enddate: LATEST_DATE, pageid: 0, pagesize: 30 }
  return (await askSource('orderlist', page)).list?.detail ?? []
}

/**
 * Whether a bill is delivered to this address. If the customer has corrected the address on another phone before the
 * order arrived, the bill has the new version.
 */
async function hasAddress(bill: CustomerBill, address: SentOrder['address']) {
  if (isSentTo(bill, address)) return true
  const currentAddresses = await askAddresses()
  const newVersion = currentAddresses.find(({ id }) => id === address.id)
  return isSentTo(bill, newVersion)
}

/**
 * The latest orders that were sent from one cart. They are stored on the device, since the client may be closed before
 * the response arrives. See cartKeeping.ts.
 */
export class SentOrders {
  constructor(readonly key: string) {}

  get list() {
    return (getCookie(this.key) ?? []) as SentOrder[]
  }

  /** Whether the outcome of any sent order is unknown. */
  get hasUnconfirmed() {
    return this.list.some(({ id }) => !id)
  }

  /** Stores an order, or replaces the stored version of it. */
  store(order: SentOrder) {
    this.remove(order)
    this._storeList([...this.list, order])
  }

  remove({ time }: SentOrder) {
    this._storeList(this.list.filter((order) => order.time !== time))
  }

  /**
   * Looks for unconfirmed orders among the customer's new orders on the server. Returns the first one that was made,
   * with its id.
   */
  async findUnconfirmed(): Promise<SentOrder | undefined> {
    if (!this.hasUnconfirmed) return
    for (const { id, billtype } of await loadRecentOrders()) {
      const { list } = this
      const isKnown = list.some((order) => order.id === id)
      const candidates = list.filter((order) => !order.id && order.before < id)
      if (isKnown || !candidates.length) continue
      const bill = await askSource('bill', { billtype, billid: id })
      for (const order of candidates)
        if (matchesRecord(bill, order.record) && (await hasAddress(bill, order.address)))
          return { ...order, id }
    }
    // No order was found. Unconfirmed orders that are too old to arrive any more are forgotten.
    const oldestTime = Date.now() - UNCONFIRMED_TIMEOUT
    this._storeList(this.list.filter(({ id, time }) => id || time > oldestTime))
  }

  _storeList(list: SentOrder[]) {
    setCookie(this.key, list.slice(-MAX_STORED))
  }
}
