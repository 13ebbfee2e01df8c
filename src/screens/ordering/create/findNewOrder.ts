import { askSource } from '@/server'

/** The order that was made of the stored cart: what was ordered has left it, and the order is the newest. */
export async function findNewOrder(): Promise<number> {
  const { data } = await askSource('ordersettle', {})
  if (data.length) return 0
  const tomorrow = Math.ceil(Date.now() / 1000) + 86400
  const newest = { startdate: 0, enddate: tomorrow, pageid: 0, pagesize: 1 }
  const { list } = await askSource('orderlist', newest)
  return list.detail[0]?.id ?? 0
}
