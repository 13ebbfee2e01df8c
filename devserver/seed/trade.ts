import { formatTimeStamp } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { Basic } from '@/server/contract'
import { DAY, goodsOf, post, startOfToday, type Bill } from '../ledger'
import type { Company } from '../world'
import { deliver } from './orders'
import { createRandom, type Random } from './random'
import { draw, type Line, type Sketch } from './sketch'
import { staff } from './staff'

const DAYS_OF_TRADE = 30
const HOUR = 3600
/** The rows of a long bill. */
const LONG = 40

/** Writes the bills of a company, each with the little that tells it from others of its kind. */
export interface Writer {
  company: Company
  random: Random
  /** Goods as a customer takes them, and as a supplier delivers them. */
  sell: (ware: Basic, quantity: number, more?: Partial<Line>) => Line
  buy: (ware: Basic, quantity: number, day: number) => Line
  draft: (billtype: number, day: number, sketch: Partial<Sketch>) => Bill
  post: (billtype: number, day: number, sketch: Partial<Sketch>) => Bill
  partner: (clienttype: number) => number
  account: (accounttype: number) => number
  stores: number[]
  nextId: () => number
}

function createWriter(company: Company): Writer {
  const random = createRandom(company.id)
  let id = company.id * 100_000
  const { records } = company
  const today = startOfToday()
  const now = Math.floor(Date.now() / 1000)
  const partners = records[c.KVS_BASICTYPE_CLIENT]
  const batches = new Map<number, Line['batch']>()

  /** One bill after the other, from nine to six; today's have all been written by now. */
  const time = (day: number) => {
    const midnight = today - day * DAY
    const [opening, closing] = day ? [midnight + 9 * HOUR, midnight + 18 * HOUR] : [today, now]
    const written = company.bills.map(({ createtime }) => createtime)
    const last = Math.max(opening, ...written.filter((moment) => moment < closing))
    return last + Math.floor(((closing - last) * random.whole(5, 15)) / 100)
  }
  const nextId = () => ++id
  const draft: Writer['draft'] = (billtype, day, sketch) => {
    const creator = staff.li
    const person_id = random.pick(records[c.KVS_BASICTYPE_PERSON]).id
    const head = { billtype, createtime: time(day), creator, person_id }
    const bill = draw(company, { ...head, ...sketch }, nextId)
    company.bills.push(bill)
    return bill
  }
  return {
    company,
    random,
    draft,
    post(billtype, day, sketch) {
      const bill = draft(billtype, day, sketch)
      post(company, bill)
      for (const { ware_id, batch_id, blocknumber, productdate, expiredate } of goodsOf(bill))
        if (batch_id && !batches.has(ware_id))
          batches.set(ware_id, { batch_id, blocknumber, productdate, expiredate })
      return bill
    },
    sell: (ware, quantity, more) => ({
      ware,
      quantity,
      price: Number(ware.retailprice),
      sku: firstSku(ware),
      batch: batches.get(ware.id),
      ...more,
    }),
    buy: (ware, quantity, day) => ({
      ware,
      quantity,
      price: Number(ware.buyprice),
      sku: firstSku(ware),
      batch: ware.uselifeactive ? newBatch(today - (day + 20) * DAY) : undefined,
    }),
    partner: (clienttype) =>
      random.pick(partners.filter((partner) => partner.clienttype === clienttype)).id,
    account: (accounttype) =>
      records[c.KVS_BASICTYPE_ACCOUNT].find((account) => account.accounttype === accounttype)!.id,
    stores: records[c.KVS_BASICTYPE_STOCK].map(({ id }) => id),
    nextId,
  }
}

const skusOf = ({ sku }: Basic) => sku as { prop_value_id: string }[]
const firstSku = (ware: Basic) => skusOf(ware)[0]?.prop_value_id

/** Made on a day, and good for a year. */
const newBatch = (productdate: number): Line['batch'] => ({
  batch_id: '',
  blocknumber: `P${formatTimeStamp(productdate, 'yyyyMMdd')}`,
  productdate,
  expiredate: productdate + 365 * DAY,
})

/** Thirty days of trade up to today, and what was in stock before. */
export function trade(company: Company): Writer {
  const writer = createWriter(company)
  stockUp(writer)
  for (let day = DAYS_OF_TRADE - 1; day >= 0; day--) tradeFor(writer, day)
  return writer
}

/** Everything is bought for the main store, goods with batches in two; some of it goes to the shop. */
function stockUp({ company, random, buy, sell, post, partner, stores }: Writer) {
  const [main, shop] = stores
  const wares = company.records[c.KVS_BASICTYPE_WARE]
  const lines = wares.flatMap((ware) => {
    const line = buy(ware, random.whole(12, 90) * 10, DAYS_OF_TRADE)
    if (ware.uselifeactive) return [line, buy(ware, 200, DAYS_OF_TRADE - 15)]
    return ware.useprop ? skusOf(ware).map((sku) => ({ ...line, sku: sku.prop_value_id })) : line
  })
  for (let start = 0; start < lines.length; start += LONG) {
    const client_id = partner(c.CLIENT_TYPE_PROVIDER)
    const goods = lines.slice(start, start + LONG)
    post(c.KVS_BILLTYPE_BUY, DAYS_OF_TRADE + 1, { client_id, to: main, goods })
  }
  const goods = wares.slice(0, LONG).map((ware) => sell(ware, 100))
  post(c.KVS_BILLTYPE_ALLOT, DAYS_OF_TRADE, { from: main, to: shop, goods })
}

function tradeFor(writer: Writer, day: number) {
  const { company, random, buy, sell, post, partner, account, stores } = writer
  const [main, shop] = stores
  const wares = company.records[c.KVS_BASICTYPE_WARE]
  const some = (from: number, to: number, among = wares) => [
    ...new Set(Array.from({ length: random.whole(from, to) }, () => random.pick(among))),
  ]
  const cash = account(c.ACCOUNT_TYPE_CASH)

  for (let bill = random.whole(4, 8); bill > 0; bill--) {
    const inShop = bill % 4 === 0
    const goods = some(2, 6, inShop ? wares.slice(0, LONG) : wares).map((ware) =>
      sell(ware, random.whole(1, inShop ? 4 : 12), { discount: bill % 3 ? 100 : 95 }),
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
      goods: some(1, 2).map((ware) => sell(ware, random.whole(1, 2))),
    })
  if (day % 3 === 1)
    post(c.KVS_BILLTYPE_BUY, day, {
      client_id: partner(c.CLIENT_TYPE_PROVIDER),
      to: main,
      goods: some(5, 12).map((ware) => buy(ware, random.whole(1, 60), day)),
    })
  for (let bill = random.whole(0, 3); bill > 0; bill--) {
    const goods = some(1, 4).map((ware) => sell(ware, random.whole(1, 24)))
    const order = { client_id: partner(c.CLIENT_TYPE_CUSTOMER), goods }
    deliver(writer, post(c.PLQ_ORDER_BILLTYPE, day, order), c.BILL_STATE_OVER)
  }
}
