import { askSource } from '@/server'
import { askAddresses } from './addresses'
import { goesTo, isOrderOf } from './orderRecord'
import type { SentOrder } from './sentOrders'

/** So many orders are known before a new one. */
const KNOWN = 30
/** So many are looked through for it: where others have been deleted, older ones move up. */
const LOOKED_AT = 10

/** The last orders of the customer, the newest first. */
export async function lastOrders(pagesize = KNOWN) {
  const tomorrow = Math.ceil(Date.now() / 1000) + 86400
  const page = { startdate: 0, enddate: tomorrow, pageid: 0, pagesize }
  return (await askSource('orderlist', page)).list.detail
}

/** One of the orders without an answer that was made after all: the customer has a new order that says all of it. */
export async function findOrder(sent: SentOrder[]): Promise<SentOrder | undefined> {
  const isKnown = (id: number) => sent.some((order) => order.id === id)
  for (const { id, billtype } of await lastOrders(LOOKED_AT)) {
    const lost = sent.filter((order) => !order.id && !order.before.includes(id))
    if (!lost.length || isKnown(id)) continue
    const bill = await askSource('bill', { billtype, billid: id })
    for (const order of lost.filter(({ record }) => isOrderOf(bill, record))) {
      const { address } = order
      // It may have been put right on another phone meanwhile.
      const today = async () => (await askAddresses()).find((entry) => entry.id === address.id)
      if (goesTo(bill, address) || goesTo(bill, await today())) return { ...order, id }
    }
  }
}
