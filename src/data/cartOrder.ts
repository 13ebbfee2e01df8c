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
  /** Loaded when the page opens. Older orders cannot be the result of what this page sends. */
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
    const shown = { record: orderRecordOf(goods, order), address, goods: selectedGoods(goods) }
    const made = await cartKeeping.withCartLock(
      async () => (await this._findEarlierOrder()) ?? this._send(order, shown),
    )
    const isSame = matchesRecord(made.record, shown.record) && made.address.id === address.id
    return { id: made.id!, billsumto: made.record.billsumto, isLate: !isSame }
  }

  /** The successful order of an earlier attempt. Another page or tab may have found it. */
  async _findEarlierOrder() {
    const found = await cartKeeping.findUnconfirmedOrder()
    return found ?? cartKeeping.orders.list.find(({ id, page }) => id && page === this.pageId)
  }

  async _send(
    order: ClientOrder,
    shown: Pick<SentOrder, 'record' | 'address' | 'goods'>,
  ): Promise<SentOrder> {
    const { orders, storageKey } = cartKeeping
    const before = (await withTimeout(this._newestOrderId)) ?? (await loadNewestOrderId())
    if (this.selection !== cartKeeping.selection) throw new Error('购物车已变更，请重新确认！')
    if (cartKeeping.uploadedSelection !== cartKeeping.selection) await cartKeeping.sendCart()
    // Leaving the page while the order waited cancels it.
    if (!this._isOpen) throw new Error('页面已关闭！')
    cartKeeping.assertOwner(storageKey)

    const sent: SentOrder = { ...shown, time: Date.now(), page: this.pageId, before }
    orders.store(sent)
    const request = plqClientSaveOrder(order).then((id) => ({ ...sent, id }))
    const result = awaitResult<SentOrder>(request, () => orders.findUnconfirmed())
    // `awaitResult` does not settle while the sender is signed out. Racing it against the plain request releases the
    // cart's lock as soon as the server responds.
    const made = await Promise.race([result, request]).catch((error: Error) => {
      if (error instanceof SignedOut) orders.remove(sent)
      else cartKeeping.assertOwner(storageKey)
      if (error instanceof SignedOut || error instanceof NoAnswer) throw error
      return this._findAfterRefusal(sent, orders, error)
    })
    return cartKeeping.removeOrderedGoods(made, storageKey)
  }

  /**
   * The server also refuses an order if an earlier attempt, or the browser's repetition of this one, has just emptied
   * the cart. Returns that order, or throws the refusal if there is none.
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
