import { getCookie, setCookie } from '@/core/comDriver'
import type { ClientLinker } from '@/core/session'
import { askSource } from '@/server'
import type { CustomerBill } from '@/server/contract'
import { askAddresses } from './addresses'
import type { OrderedWare } from './cart'
import { matchesAddress, matchesRecord, type OrderRecord } from './orderRecord'

/** An order that was sent, as it is stored on the device. */
export interface SentOrder {
  /** When the order was sent. Also identifies the order on the device. */
  time: number
  /** The `pageId` of the checkout page that sent the order. Each page can make only one order. */
  page: string
  record: OrderRecord
  /** The delivery address that the checkout page showed. */
  address: Partial<ClientLinker>
  /** The goods to remove from the cart once the order is confirmed. */
  goods: OrderedWare[]
  /** Id of the customer's newest order, read before this order was sent. On the server, this order gets a higher id. */
  before: number
  /** Id of the order on the server; missing while the order is unconfirmed. */
  id?: number
}

/**
 * At most this many sent orders are stored. Confirmed orders are stored too, so that a checkout page can see whether
 * its order was already made.
 */
const MAX_STORED = 20
/**
 * How long the client looks for an order that got no response. During this time, the request can still reach the
 * server, even if the client was closed.
 */
const UNCONFIRMED_TIMEOUT = 10 * 60 * 1000

/** A date far in the future. With today's date, the newest orders would be missing if the phone's clock is slow. */
const LATEST_DATE = 2 ** 31 - 1

/** Loads the customer's latest orders, newest first. For new customers, the server may leave out the list. */
export async function loadRecentOrders() {
  const page = { startdate: 0, enddate: LATEST_DATE, pageid: 0, pagesize: 30 }
  return (await askSource('orderlist', page)).list?.detail ?? []
}

/**
 * Whether a bill is for this address. The server's current version of the address counts, too: the customer may have
 * corrected it on another phone before sending the order.
 */
async function isAddressedTo(bill: CustomerBill, address: SentOrder['address']) {
  if (matchesAddress(bill, address)) return true
  const currentAddresses = await askAddresses()
  const currentVersion = currentAddresses.find(({ id }) => id === address.id)
  return matchesAddress(bill, currentVersion)
}

/** Whether it is known that the server has made this order. */
export const isConfirmed = ({ id }: SentOrder) => !!id

/**
 * The latest orders that were sent from one cart. They are stored on the device, since the client may be closed before
 * the response arrives. See cartKeeping.ts.
 */
export class SentOrders {
  constructor(readonly key: string) {}

  get storedOrders() {
    return (getCookie(this.key) ?? []) as SentOrder[]
  }

  /** Whether any sent order got no response, so that nobody knows yet whether it was made. */
  get hasUnconfirmedOrders() {
    return this.storedOrders.some((order) => !isConfirmed(order))
  }

  store(order: SentOrder) {
    this.remove(order)
    this._storeList([...this.storedOrders, order])
  }

  remove({ time }: SentOrder) {
    this._storeList(this.storedOrders.filter((order) => order.time !== time))
  }

  /**
   * Looks on the server for the orders that got no response. Returns the first one found, with its id on the server.
   */
  async findUnconfirmedOrder(): Promise<SentOrder | undefined> {
    if (!this.hasUnconfirmedOrders) return
    for (const { id, billtype } of await loadRecentOrders()) {
      const order = await this._findOrderOfBill(id, billtype)
      if (order) return { ...order, id }
    }
    this._giveUpExpiredOrders()
  }

  /** Returns the unconfirmed order from which the server has made this bill, if there is one. */
  async _findOrderOfBill(billid: number, billtype: number): Promise<SentOrder | undefined> {
    const { storedOrders } = this
    const isBillOfOtherOrder = storedOrders.some(({ id }) => id === billid)
    if (isBillOfOtherOrder) return
    const unconfirmedOrders = storedOrders.filter((order) => !isConfirmed(order))
    const candidates = unconfirmedOrders.filter(
      ({ before: newestIdBefore }) => billid > newestIdBefore,
    )
    if (!candidates.length) return
    const bill = await askSource('bill', { billtype, billid })
    for (const order of candidates) {
      const hasSameContents = matchesRecord(bill, order.record)
      if (hasSameContents && (await isAddressedTo(bill, order.address))) return order
    }
  }

  /** Removes unconfirmed orders that are so old that their requests can no longer reach the server. */
  _giveUpExpiredOrders() {
    const oldestTime = Date.now() - UNCONFIRMED_TIMEOUT
    const isStillNeeded = (order: SentOrder) => isConfirmed(order) || order.time > oldestTime
    this._storeList(this.storedOrders.filter(isStillNeeded))
  }

  _storeList(list: SentOrder[]) {
    setCookie(this.key, list.slice(-MAX_STORED))
  }
}
