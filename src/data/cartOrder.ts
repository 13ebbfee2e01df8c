import { awaitResult } from '@/core/awaitResult'
import { createID } from '@/core/comDriver'
import { NoAnswer, SignedOut } from '@/core/http'
import { withTimeout } from '@/core/platform/timeout'
import type { ClientLinker } from '@/core/session'
import { plqClientSaveOrder } from '@/server'
import type { ClientOrder, OrderSettle } from '@/server/contract'
import { selectedGoods } from './cart'
import { cartKeeping } from './cartKeeping'
import { matchesRecord, orderRecordOf } from './orderRecord'
import { loadRecentOrders, type SentOrder, type SentOrders } from './sentOrders'

type OrderContents = Pick<SentOrder, 'record' | 'address' | 'goods'>

async function loadNewestOrderId() {
  const ids = (await loadRecentOrders()).map(({ id }) => id)
  return Math.max(0, ...ids)
}

/** The order on a checkout page. The server makes it only once, even if the user sends it again. See cartKeeping.ts. */
export class CartOrder {
  /** Identifies this page in the stored orders. */
  pageId = createID()
  _isOpen = true
  /** Id of the customer's newest order when the page was opened. Orders that the page sends get higher ids. */
  _newestOrderId = loadNewestOrderId().catch(() => undefined)

  /**
   * `selectionKey` identifies the goods on the page: it is the cart's `uploadedSelectionKey` from when the page requested
   * these goods. If the cart has other goods when the order is sent, the order is refused.
   */
  constructor(readonly selectionKey: string) {}

  /** Call when the user leaves the page. If an order got no response, its outcome is looked up in the background. */
  leavePage() {
    this._isOpen = false
    if (cartKeeping.orders.hasUnconfirmedOrders) void cartKeeping.uploadInBackground()
  }

  /**
   * Sends the order. If an earlier attempt was successful, returns the order from that attempt instead. The user may have
   * changed the page since then. `isEarlierVersion` tells that the order differs from what the page shows now.
   */
  async send(order: ClientOrder, goods: OrderSettle['data'], address: Partial<ClientLinker>) {
    const contents = { record: orderRecordOf(goods, order), address, goods: selectedGoods(goods) }
    const madeOrder = await cartKeeping.withCartLock(async () => {
      const earlierOrder = await this._findEarlierOrder()
      return earlierOrder ?? this._send(order, contents)
    })
    const hasSameRecord = matchesRecord(madeOrder.record, contents.record)
    const hasSameAddress = madeOrder.address.id === address.id
    const isEarlierVersion = !hasSameRecord || !hasSameAddress
    return { id: madeOrder.id!, billsumto: madeOrder.record.billsumto, isEarlierVersion }
  }

  /** Returns the order that an earlier attempt has made, if there is one. */
  async _findEarlierOrder() {
    const found = await cartKeeping.settleUnconfirmedOrder()
    if (found) return found
    // All pages and tabs look for the unconfirmed orders of the cart. So another one may already have found, and confirmed,
    // the order of this page.
    const isConfirmedOrderOfPage = ({ id, page }: SentOrder) => id && page === this.pageId
    return cartKeeping.orders.storedOrders.find(isConfirmedOrderOfPage)
  }

  /** Sends the order, and returns it with its id on the server. */
  async _send(order: ClientOrder, contents: OrderContents): Promise<SentOrder> {
    const { orders, storageKey } = cartKeeping
    const idAtOpening = await withTimeout(this._newestOrderId)
    const newestIdBefore = idAtOpening ?? (await loadNewestOrderId())
    await this._uploadGoods()
    // If the user has left the page meanwhile, the order is not sent.
    if (!this._isOpen) throw new Error('页面已关闭！')
    cartKeeping.assertOwnerSignedIn(storageKey)

    const sent = { ...contents, time: Date.now(), page: this.pageId, before: newestIdBefore }
    orders.store(sent)
    const request = plqClientSaveOrder(order).then((id) => ({ ...sent, id }))
    const result = awaitResult<SentOrder>(request, () => orders.findUnconfirmedOrder())
    // The cart is locked until this function ends. If the user signs out now, `result` waits until they have signed in
    // again. `request` ends without waiting for that, so the cart does not stay locked.
    const confirmedOrder = await Promise.race([result, request]).catch((error: Error) => {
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

  /** Uploads the goods that the page shows, if the server does not have them. Throws if the cart has other goods now. */
  async _uploadGoods() {
    const { selectionKey: currentKey, uploadedSelectionKey } = cartKeeping
    const hasCartChanged = currentKey !== this.selectionKey
    if (hasCartChanged) throw new Error('购物车已变更，请重新确认！')
    const isUploaded = currentKey === uploadedSelectionKey
    if (!isUploaded) await cartKeeping.sendCart()
  }

  /**
   * Checks after a refusal whether an earlier attempt was successful. That attempt has emptied the server's cart, and the
   * server refuses to order an empty cart. Returns the order from that attempt. If there is none, throws the refusal.
   */
  async _findOrderAfterRefusal(sent: SentOrder, orders: SentOrders, refusal: Error) {
    // The browser may have sent this request twice by itself. Then the first one has made the order, and the server has
    // refused only the second one. So the search must include `sent`, which is removed afterwards.
    const earlierOrder = await orders.findUnconfirmedOrder().catch(() => {
      // The search has failed, so nobody knows whether the order was made.
      throw new NoAnswer(refusal.message)
    })
    orders.remove(sent)
    if (!earlierOrder) throw refusal
    return earlierOrder
  }
}
