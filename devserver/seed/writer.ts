import { formatTimeStamp } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { Basic } from '@/server/contract'
import {
  DAY,
  draw,
  goodsRowsOf,
  post,
  startOfToday,
  type Bill,
  type SketchLine,
  type BillSketch,
} from '../ledger'
import type { Company } from '../world'
import { createRandom, type Random } from './random'
import { staff } from './staff'

const HOUR = 3600

/**
 * Writes the bills of a company. A call only names what is special about a bill. `day` is the number of days
 * before today.
 */
export interface BillWriter {
  company: Company
  random: Random
  /** Creates a line of goods at the retail price (`sell`) or at the purchase price (`buy`). */
  sell: (ware: Basic, quantity: number, more?: Partial<SketchLine>) => SketchLine
  buy: (ware: Basic, quantity: number, day: number) => SketchLine
  draft: (billtype: number, day: number, sketch: Partial<BillSketch>) => Bill
  post: (billtype: number, day: number, sketch: Partial<BillSketch>) => Bill
  partner: (clienttype: number) => number
  account: (accounttype: number) => number
  stores: number[]
  nextId: () => number
}

export function createWriter(company: Company): BillWriter {
  const random = createRandom(company.id)
  let id = company.id * 100_000
  const { records } = company
  const today = startOfToday()
  const now = Math.floor(Date.now() / 1000)
  const partners = records[c.KVS_BASICTYPE_CLIENT]
  const batches = new Map<number, SketchLine['batch']>()

  /**
   * The time of the next bill on a day: after all earlier bills, between 9:00 and 18:00. Today's bills are all
   * before now.
   */
  const nextTime = (day: number) => {
    const midnight = today - day * DAY
    const [opening, closing] = day ? [midnight + 9 * HOUR, midnight + 18 * HOUR] : [today, now]
    const written = company.bills.map(({ createtime }) => createtime)
    const last = Math.max(opening, ...written.filter((moment) => moment < closing))
    return last + Math.floor(((closing - last) * random.integer(5, 15)) / 100)
  }
  const nextId = () => ++id
  const draft: BillWriter['draft'] = (billtype, day, sketch) => {
    const creator = staff.li
    const person_id = random.pick(records[c.KVS_BASICTYPE_PERSON]).id
    const head = { billtype, createtime: nextTime(day), creator, person_id }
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
      for (const { ware_id, batch_id, blocknumber, productdate, expiredate } of goodsRowsOf(bill))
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

export const skusOf = ({ sku }: Basic) => sku as { prop_value_id: string }[]
const firstSku = (ware: Basic) => skusOf(ware)[0]?.prop_value_id

/** A new batch with its production date, which expires after a year. */
const newBatch = (productdate: number): SketchLine['batch'] => ({
  batch_id: '',
  blocknumber: `P${formatTimeStamp(productdate, 'yyyyMMdd')}`,
  productdate,
  expiredate: productdate + 365 * DAY,
})
