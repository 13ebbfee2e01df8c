import { newSince, tells } from '@/core/says'
import { askSource } from '@/server'
import type { CustomerBillRow } from '@/server/contract'
import type { OrderRecord } from './order'

/** So many orders are known before a new one. */
const KNOWN = 30
/** So many are looked through for it: where others have been deleted, older ones move up. */
const LOOKED_AT = 10

/** The last orders of the customer, the newest first. */
export async function lastOrders(pagesize = KNOWN): Promise<CustomerBillRow[]> {
  const tomorrow = Math.ceil(Date.now() / 1000) + 86400
  const page = { startdate: 0, enddate: tomorrow, pageid: 0, pagesize }
  return (await askSource('orderlist', page)).list.detail
}

/** The order that says all that was sent, of those that the customer did not have before. */
export async function findNewOrder(before: CustomerBillRow[], sent: OrderRecord) {
  for (const { id, billtype } of newSince(before, await lastOrders(LOOKED_AT))) {
    const order = await askSource('bill', { billtype, billid: id })
    if (tells(order, sent)) return order
  }
}
