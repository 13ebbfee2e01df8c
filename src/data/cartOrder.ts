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

async function loadNewestOrderId() {
  const ids = (await loadRecentOrders()).map(({ id }) => id)
  return Math.max(0, ...ids)
}

/** The order that a page shows. It is made only once, however often the user sends it. See cartKeeping.ts. */
export class CartOrder {
  /** Identifies this page in the stored orders. */
  pageId = createID()
  _isOpen = true
  /**
   * Id of the customer's newest order when the page was opened. This order and older ones cannot be the result of what
   * the page sends.
   */
  _newestOrderId = loadNewestOrderId().catch(() => undefined)

  /** `selection` is the `uploadedSelection` of the cart at the time when the page requested its goods. */
  constructor(readonly selection: string) {}

  leavePage() {
    this._isOpen = false
    if (cartKeeping.orders.hasUnconfirmed) void cartKeeping.sync()
  }

  /**
   * Sends the order, unless an earlier attempt was successful. `isLate` means that the earlier attempt had other
   * contents than the page shows now.
   */
  async send(order: ClientOrder, goods: OrderSettle['data'], address: Partial<ClientLinker>) {
    const contents = { record: orderRecordOf(goods, order), address, goods: selectedGoods(goods) }
    const madeOrder = await cartKeeping.withCartLock(async () => {
      const earlierOrder = await this._findEarlierOrder()
      return earlierOrder ?? this._send(order, contents)
    })
    const hasSameRecord = matchesRecord(madeOrder.record, contents.record)
    const hasSameAddress = madeOrder.address.id === address.id
    const isLate = !hasSameRecord || !hasSameAddress
    return { id: madeOrder.id!, billsumto: madeOrder.record.billsumto, isLate }
  }

  /** The order that an earlier attempt has made. Another page or tab may have found it already. */
  async _findEarlierOrder() {
    const found = await cartKeeping.findUnconfirmedOrder()
    return found ?? cartKeeping.orders.list.find(({ id, page }) => id && page === this.pageId)
  }

  async _send(
    order: ClientOrder,
    contents: Pick<SentOrder, 'record' | 'address' | 'goods'>,
  ): Promise<SentOrder> {
    const { orders, storageKey } = cartKeeping
    const newestOrderId = (await withTimeout(this._newestOrderId)) ?? (await loadNewestOrderId())
    if (this.selection !== cartKeeping.selection) throw new Error('购物车已变更，请重新确认！')
    if (cartKeeping.uploadedSelection !== cartKeeping.selection) await cartKeeping.sendCart()
    // The order is cancelled if the user has left the page by now.
    if (!this._isOpen) throw new Error('页面已关闭！')
    cartKeeping.assertOwner(storageKey)

    const sent = { ...contents, time: Date.now(), page: this.pageId, before: newestOrderId }
    orders.store(sent)
    const request = plqClientSaveOrder(order).then((id) => ({ ...sent, id }))
    const result = awaitResult<SentOrder>(request, () => orders.findUnconfirmed())
    // `awaitResult` does not settle while the sender is signed out. Racing it against the plain request releases the
    // cart's lock as soon as the server responds.
    const confirmedOrder = await Promise.race([result, request]).catch((error: Error) => {
      if (error instanceof SignedOut) {
        orders.remove(sent)
        throw error
      }
      cartKeeping.assertOwner(storageKey)
      if (error instanceof NoAnswer) throw error
      return this._findAfterRefusal(sent, orders, error)
    })
    cartKeeping.confirmOrder(confirmedOrder, storageKey)
    return confirmedOrder
  }

  /**
   * Looks for the order that has caused a refusal: the server refuses an order of an empty cart, and an earlier attempt
   * may just have emptied it. So may this attempt itself, since browsers can send a request twice. Throws the refusal if
   * there is no such order.
   */
  async _findAfterRefusal(sent: SentOrder, orders: SentOrders, refusal: Error) {
    const earlier = await orders.findUnconfirmed().catch(() => {
      // If the lookup fails, the result of this order is unknown.
      throw new NoAnswer(refusal.message)
    })
    orders.remove(sent)
    if (!earlier) throw refusal
    return earlier
  }
}
