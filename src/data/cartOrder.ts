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
import { loadRecentOrders, type SentOrder } from './sentOrders'

const loadNewestOrderId = async () => Math.max(0, ...(await loadRecentOrders()).map(({ id }) => id))

/** An order of the cart, from the page that shows it. However often it is sent, it is made once. */
export class CartOrder {
  /** Names the page in what is kept of its tries. */
  pageId = createID()
  _isOpen = true
  /** What the customer has ordered by now is not taken for what is sent later. */
  _newestOrderId = loadNewestOrderId().catch(() => undefined)

  /** Takes what the server had stored when the page asked for what it shows. */
  constructor(readonly selection: string) {}

  leavePage() {
    this._isOpen = false
    if (cartKeeping.orders.hasUnconfirmed) void cartKeeping.sync()
  }

  /** Orders what the page shows, unless an earlier try has ordered: that is late where it says something else. */
  async send(order: ClientOrder, goods: OrderSettle['data'], address: Partial<ClientLinker>) {
    const shown = { record: orderRecordOf(goods, order), address, goods: selectedGoods(goods) }
    const made = await cartKeeping.withCartLock(
      async () => (await this._findEarlierOrder()) ?? this._send(order, shown),
    )
    const isSame = matchesRecord(made.record, shown.record) && made.address.id === address.id
    return { id: made.id!, billsumto: made.record.billsumto, isLate: !isSame }
  }

  /** The order of an earlier try. It may have been found from another page or tab. */
  async _findEarlierOrder() {
    const found = await cartKeeping.findUnconfirmedOrder()
    return (
      found ?? cartKeeping.orders.list.find(({ id, page: pageId }) => id && pageId === this.pageId)
    )
  }

  async _send(
    order: ClientOrder,
    shown: Pick<SentOrder, 'record' | 'address' | 'goods'>,
  ): Promise<SentOrder> {
    const { orders, storageKey: place } = cartKeeping
    const before = (await withTimeout(this._newestOrderId)) ?? (await loadNewestOrderId())
    if (this.selection !== cartKeeping.selection) throw new Error('购物车已变更，请重新确认！')
    if (cartKeeping.uploadedSelection !== cartKeeping.selection) await cartKeeping.sendCart()
    // Who has left while it waited has given it up.
    if (!this._isOpen) throw new Error('页面已关闭！')
    cartKeeping.assertOwner(place)

    const sent: SentOrder = { ...shown, time: Date.now(), page: this.pageId, before }
    orders.store(sent)
    const request = plqClientSaveOrder(order).then((id) => ({ ...sent, id }))
    const result = awaitResult<SentOrder>(request, () => orders.findUnconfirmed())
    // The turn ends with the answer, also where who has sent this is not here to hear it.
    const made = await Promise.race([result, request]).catch(async (error: Error) => {
      if (error instanceof SignedOut) {
        orders.remove(sent)
        throw error
      }
      cartKeeping.assertOwner(place)
      if (error instanceof NoAnswer) throw error
      // An earlier try may have come late, or the browser sent this one twice: then nothing was left to order. Where
      // that can't be told, this one counts as lost.
      const earlier = await orders.findUnconfirmed().catch(() => {
        throw new NoAnswer(error.message)
      })
      orders.remove(sent)
      if (!earlier) throw error
      return earlier
    })
    return cartKeeping.removeOrderedGoods(made, place)
  }
}
