import {
  BILL_STATE_OVER,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'
import type { Basic } from '@/server/contract'
import { DAY, money, startOfToday, type Bill } from '../ledger'
import { createRandom } from './random'
import type { Records } from './records'

export const DAYS_OF_TRADE = 30

/** Thirty days of trade up to today: what was bought before, then sales, returns, purchases and orders. */
export function createTrade(records: Records, firstId: number): Bill[] {
  const random = createRandom(firstId + 7)
  const wares = records[KVS_BASICTYPE_WARE]
  const partners = records[KVS_BASICTYPE_CLIENT]
  const bills: Bill[] = []
  const today = startOfToday()

  const write = (billtype: number, day: number, goods: Basic[], most: number, least = 1) => {
    const buys = billtype === KVS_BILLTYPE_BUY
    bills.push({
      id: firstId + bills.length,
      billtype,
      billstate: BILL_STATE_OVER,
      number: `${billtype}-${String(bills.length + 1).padStart(5, '0')}`,
      createtime: today - day * DAY + 60 * random.whole(0, 5),
      client_id: random.pick(partners.filter(({ clienttype }) => clienttype === (buys ? 2 : 1))).id,
      stock_id: random.pick(records[KVS_BASICTYPE_STOCK]).id,
      rows: goods.map((ware) => {
        const quantity = random.whole(least, most)
        const price = Number(buys ? ware.buyprice : ware.retailprice)
        return { ware_id: ware.id, quantity, price, sumto: money(quantity * price) }
      }),
    })
  }
  const some = (from: number, to: number) =>
    Array.from({ length: random.whole(from, to) }, () => random.pick(wares))

  write(KVS_BILLTYPE_BUY, DAYS_OF_TRADE + 1, wares, 900, 80)
  for (let day = DAYS_OF_TRADE - 1; day >= 0; day--) {
    for (let bill = random.whole(4, 8); bill > 0; bill--)
      write(KVS_BILLTYPE_SALE, day, some(2, 6), 12)
    if (day % 5 === 2) write(KVS_BILLTYPE_SALE_BACK, day, some(1, 2), 2)
    if (day % 3 === 1) write(KVS_BILLTYPE_BUY, day, some(5, 12), 60)
    for (let bill = random.whole(0, 3); bill > 0; bill--)
      write(PLQ_ORDER_BILLTYPE, day, some(1, 4), 24)
  }
  return bills
}
