/*
 * Writes a company's past bills in order of time: purchases that fill the stock, a transfer to the
 * shop, then the bills of day 29 down to day 0, which is today. The order matters because the
 * writer bases a bill's time on those already written, and remembers a ware's first batch when its
 * purchase is posted, which later sales then use. Quantities and partners are drawn from the
 * writer's seeded generator.
 */
import * as c from '@/core/constants'
import type { Company } from '../world'
import { shipAndDeliver } from './orders'
import { createWriter, skusOf, type BillWriter } from './writer'

const DAYS_OF_TRADE = 30
/** The number of rows in a long bill. */
const LONG_BILL_ROWS = 40

/** Creates thirty days of bills up to today, after filling the stock. */
export function writeTrade(company: Company): BillWriter {
  const writer = createWriter(company)
  stockUp(writer)
  for (let day = DAYS_OF_TRADE - 1; day >= 0; day--) writeTradeOfDay(writer, day)
  return writer
}

/** Buys all goods for the main store (goods with batches in two batches) and moves some to the shop. */
function stockUp({ company, random, buy, sell, post, partner, stores }: BillWriter) {
  const [main, shop] = stores
  const wares = company.records[c.KVS_BASICTYPE_WARE]
  const lines = wares.flatMap((ware) => {
    const line = buy(ware, random.integer(12, 90) * 10, DAYS_OF_TRADE)
    // The day given to `buy` sets the production date, so the second batch is 15 days younger than
    // the first.
    if (ware.uselifeactive) return [line, buy(ware, 200, DAYS_OF_TRADE - 15)]
    return ware.useprop ? skusOf(ware).map((sku) => ({ ...line, sku: sku.prop_value_id })) : line
  })
  for (let start = 0; start < lines.length; start += LONG_BILL_ROWS) {
    const client_id = partner(c.CLIENT_TYPE_PROVIDER)
    const goods = lines.slice(start, start + LONG_BILL_ROWS)
    post(c.KVS_BILLTYPE_BUY, DAYS_OF_TRADE + 1, { client_id, to: main, goods })
  }
  // At least 120 of each ware were bought, so 100 can leave the main store. Shop sales pick from
  // these same forty wares.
  const goods = wares.slice(0, LONG_BILL_ROWS).map((ware) => sell(ware, 100))
  post(c.KVS_BILLTYPE_ALLOT, DAYS_OF_TRADE, { from: main, to: shop, goods })
}

function writeTradeOfDay(writer: BillWriter, day: number) {
  const { company, random, buy, sell, post, partner, account, stores } = writer
  const [main, shop] = stores
  const wares = company.records[c.KVS_BASICTYPE_WARE]
  // The set drops wares drawn twice, so a bill can have fewer rows than the number drawn.
  const pickSome = (from: number, to: number, among = wares) => [
    ...new Set(Array.from({ length: random.integer(from, to) }, () => random.pick(among))),
  ]
  const cash = account(c.ACCOUNT_TYPE_CASH)

  // The countdown also chooses the kind of sale: bills 4 and 8 are in the shop, while bills 3 and
  // 6 have a discount of 95 and no paying account.
  for (let bill = random.integer(4, 8); bill > 0; bill--) {
    const inShop = bill % 4 === 0
    const goods = pickSome(2, 6, inShop ? wares.slice(0, LONG_BILL_ROWS) : wares).map((ware) =>
      sell(ware, random.integer(1, inShop ? 4 : 12), { discount: bill % 3 ? 100 : 95 }),
    )
    post(c.KVS_BILLTYPE_SALE, day, {
      client_id: partner(c.CLIENT_TYPE_CUSTOMER),
      from: inShop ? shop : main,
      goods,
      paidFrom: bill % 3 ? cash : undefined,
    })
  }
  if (day % 5 === 2)
    post(c.KVS_BILLTYPE_SALE_BACK, day, {
      client_id: partner(c.CLIENT_TYPE_CUSTOMER),
      to: main,
      goods: pickSome(1, 2).map((ware) => sell(ware, random.integer(1, 2))),
    })
  if (day % 3 === 1)
    post(c.KVS_BILLTYPE_BUY, day, {
      client_id: partner(c.CLIENT_TYPE_PROVIDER),
      to: main,
      goods: pickSome(5, 12).map((ware) => buy(ware, random.integer(1, 60), day)),
    })
  for (let bill = random.integer(0, 3); bill > 0; bill--) {
    const goods = pickSome(1, 4).map((ware) => sell(ware, random.integer(1, 24)))
    const order = { client_id: partner(c.CLIENT_TYPE_CUSTOMER), goods }
    shipAndDeliver(writer, post(c.PLQ_ORDER_BILLTYPE, day, order), c.BILL_STATE_OVER)
  }
}
