import { sleep } from '@/core/comDriver'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { CartKeeping } from './cartKeeping'
import { findOrder } from './findOrder'
import type { SentOrder } from './sentOrders'

/** How soon an order is looked for again where that was not answered. */
const AGAIN = 2000

/**
 * What has become of orders without an answer. The server makes an order of its copy of the cart: so that is found out
 * before the cart is stored again, or ordered.
 */
export class LostOrders {
  /** By cart: somebody else may have signed in meanwhile. */
  _settling: Record<string, Promise<void>> = {}

  constructor(readonly keeping: CartKeeping) {}

  /** One that was made after all. Its goods have left the cart. */
  async find(): Promise<SentOrder | undefined> {
    const { place, orders } = this.keeping
    if (!orders.hasLost) return
    const made = await findOrder(orders.list).catch((error: Error) => {
      this.keeping.checkOwner(place)
      throw new NoAnswer(error.message)
    })
    if (made) return this.keeping.ordered(made, place)
    orders.dropOld()
  }

  /** Tells of each that was made. */
  async tell() {
    while (await this.find()) lxapp.showTip('上次提交已成功！')
  }

  /** The same where nobody waits for it: as soon as somebody answers. */
  settle(): Promise<void> {
    const { place } = this.keeping
    const end = () => delete this._settling[place]
    return (this._settling[place] ??= this._settle(place).finally(end))
  }

  async _settle(place: string) {
    const { keeping } = this
    while (place === keeping.place && keeping.orders.hasLost)
      try {
        return await keeping.inTurn(() => this.tell())
      } catch {
        await sleep(AGAIN)
      }
  }
}
