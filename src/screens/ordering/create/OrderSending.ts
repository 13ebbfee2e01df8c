import { NoAnswer } from '@/core/http'
import { askSource, plqClientSaveOrder } from '@/server'
import type { ClientOrder } from '@/server/contract'

/** Makes one order of the stored cart, also where the answer to an earlier try was lost. */
export class OrderSending {
  _lost = false

  async send(order: ClientOrder): Promise<number> {
    const made = this._lost && (await this._find())
    this._lost = false
    if (made) return made
    try {
      return await plqClientSaveOrder(order)
    } catch (error) {
      this._lost = error instanceof NoAnswer
      throw error
    }
  }

  /** What was ordered has left the cart, and is the newest order. */
  async _find() {
    const { data } = await askSource('ordersettle', {})
    if (data.length) return 0
    const tomorrow = Math.ceil(Date.now() / 1000) + 86400
    const newest = { startdate: 0, enddate: tomorrow, pageid: 0, pagesize: 1 }
    const { list } = await askSource('orderlist', newest)
    return list.detail[0]?.id ?? 0
  }
}
