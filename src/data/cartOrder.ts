import { awaitOrFindResult } from '@/core/awaitOrFindResult'
import { createID } from '@/core/comDriver'
import { NoAnswer, SignedOut } from '@/core/http'
import { withTimeout } from '@/core/platform/timeout'
import type { ClientLinker } from '@/core/session'
import { plqClientSaveOrder } from '@/server'
import type { ClientOrder, OrderSettle } from '@/server/contract'
import { selectedGoods } from './cart'
import { cartKeeping } from './cartKeeping'
import { matchesRecord, orderRecordOf } from './orderRecord'
import { isConfirmed, loadRecentOrders, type SentOrder, type SentOrders } from './sentOrders'

type OrderContents = Pick<SentOrder, 'record' | 'address' | 'goods'>

async function loadNewestOrderId() {
  const ids = (await loadRecentOrders()).map(({ id }) => id)
  return Math.max(0, ...ids)
}

/**
 * Sends an order, and returns it with its server id. If the response takes long, also looks for the order on the
 * server.
 */
function requestOrder(order: ClientOrder, sent: SentOrder, orders: SentOrders) {
  const response = plqClientSaveOrder(order).then((id) => ({ ...sent, id }))
  const findOrder = () => orders.findUnconfirmedOrder()
  const responseOrFoundOrder = awaitOrFindResult<SentOrder>(response, findOrder)
  // After a sign-out, `awaitOrFindResult` would lock the cart until the next sign-in. `response` ends earlier.
  return Promise.race([responseOrFoundOrder, response])
}

/** The order on a checkout page. The server makes it only once, even if the user sends it again. See cartKeeping.ts. */
export class CartOrder {
  /** Marks the stored orders that were sent from this page. */
  pageId = createID()
  _isOpen = true
  /** Id of the customer's newest order when the page was opened. Orders from this page get higher ids. */
  _newestOrderId = loadNewestOrderId().catch(() => undefined)

  /**
   * `selectionKey` identifies the goods on the page: it is the `cartKeeping.uploadedSelectionKey` from the time when
   * the page requested them. If the cart contains other goods when the user orders, `send` fails.
   */
  constructor(readonly selectionKey: string) {}

  /** Call when the user leaves the page. The client then looks for orders without a response in the background. */
  leavePage() {
    this._isOpen = false
    if (cartKeeping.orders.hasUnconfirmedOrders) void cartKeeping.uploadInBackground()
  }

  /**
   * Sends the order. If an earlier attempt was successful, returns that order instead. If the user has changed the
   * order on the page since then, `isEarlierVersion` is true.
   */
  async send(order: ClientOrder, goods: OrderSettle['data'], address: Partial<ClientLinker>) {
    const contents = { record: orderRecordOf(goods, order), address, goods: selectedGoods(goods) }
    const madeOrder = await cartKeeping.withCartLock(async () => {
      const earlierOrder = await this._findEarlierOrder()
      return earlierOrder ?? this._send(order, contents)
    })
    const { id, record } = madeOrder
    const hasOtherAddress = madeOrder.address.id !== address.id
    const isEarlierVersion = hasOtherAddress || !matchesRecord(record, contents.record)
    return { id: id!, billsumto: record.billsumto, isEarlierVersion }
  }

  /** Returns the order that an earlier attempt has made, if there is one. */
  async _findEarlierOrder() {
    const found = await cartKeeping.settleUnconfirmedOrder()
    if (found) return found
    // Another page or tab may already have found out that the server has made this page's order.
    const { storedOrders } = cartKeeping.orders
    return storedOrders.find((order) => isConfirmed(order) && order.page === this.pageId)
  }

  /** Sends the order, and returns it with its id on the server. */
  async _send(order: ClientOrder, contents: OrderContents): Promise<SentOrder> {
    const { orders, storageKey } = cartKeeping
    const idAtOpening = await withTimeout(this._newestOrderId)
    const newestIdBefore = idAtOpening ?? (await loadNewestOrderId())
    await this._uploadGoods()
    if (!this._isOpen) throw new Error('页面已关闭！')
    cartKeeping.assertOwnerSignedIn(storageKey)

    const sent = { ...contents, time: Date.now(), page: this.pageId, before: newestIdBefore }
    orders.store(sent)
    const confirmedOrder = await requestOrder(order, sent, orders).catch((error: Error) => {
      if (error instanceof SignedOut) {
        orders.remove(sent)
        throw error
      }
      cartKeeping.assertOwnerSignedIn(storageKey)
      if (error instanceof NoAnswer) throw error
      return this._findOrderAfterRefusal(sent, orders, error)
    })
    cartKeeping.recordConfirmedOrder(confirmedOrder, storageKey)
    return confirmedOrder
  }

  /**
   * Uploads the goods that the page shows, if the server does not have them. Throws if the cart has other goods now.
   */
  async _uploadGoods() {
    const hasCartChanged = cartKeeping.selectionKey !== this.selectionKey
    if (hasCartChanged) throw new Error('购物车已变更，请重新确认！')
    const isUploaded = cartKeeping.uploadedSelectionKey === this.selectionKey
    if (!isUploaded) await cartKeeping.sendCart()
  }

  /**
   * Called after the server has refused the order. The reason may be that an earlier attempt has succeeded and emptied
   * the server's cart. Then returns the order of that attempt, otherwise throws the refusal.
   */
  async _findOrderAfterRefusal(sent: SentOrder, orders: SentOrders, refusal: Error) {
    // Browsers can send a request twice. The first one may have succeeded, so the search must include `sent`.
    const earlierOrder = await orders.findUnconfirmedOrder().catch(() => 'unknown' as const)
    // The search has failed, so nobody knows whether the order was made.
    if (earlierOrder === 'unknown') throw new NoAnswer(refusal.message)
    orders.remove(sent)
    if (!earlierOrder) throw refusal
    return earlierOrder
  }
}
