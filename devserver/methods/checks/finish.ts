import { KVS_BILLTYPE_GET, KVS_BILLTYPE_LOSE } from '@/core/constants'
import type { Basic, CheckRow } from '@/server/contract'
import {
  averageCosts,
  findDifferences,
  draw,
  money,
  now,
  post,
  type Bill,
  type Difference,
  type SketchLine,
} from '../../ledger'
import type { Check } from '../../world'
import type { Caller } from '../caller'
import { stockIn, withWare } from './check'

/** Whether a row was counted. If its quantity is empty, the stock of its goods stays as it is. */
const isCounted = ({ quantity }: Check['detail'][number]) => !isNaN(parseFloat(String(quantity)))

/**
 * Posts the differences between a stock check and the books, at cost: one bill for missing and one for
 * additional goods. If one of them is refused, neither is posted.
 */
export function bookDifferences(caller: Caller, check: Check): Bill[] {
  const { company, world, person: creator } = caller
  const costs = averageCosts(company)
  const stock = stockIn(company)
  const rows = check.detail.filter(isCounted).map((row) => withWare(company, row))
  const found = rows.flatMap((row) =>
    findDifferences(stock, row, rows).map((difference) => ({ row, difference })),
  )

  const lineOf = ({ row, difference }: { row: CheckRow; difference: Difference }): SketchLine => {
    const { prop_value_id: sku, position_id, batch, quantity } = difference
    const location =
      quantity > 0
        ? { stock_in_id: row.stock_id, position_in_id: position_id }
        : { stock_out_id: row.stock_id, position_out_id: position_id }
    return {
      ware: row.ware as Basic,
      sku,
      quantity: Math.abs(quantity),
      price: money(costs.get(row.ware_id) ?? (Number(row.ware.buyprice) || 0)),
      batch,
      more: { ...location, provider_id: batch.provider_id },
    }
  }
  const postBill = (billtype: number, side: 'from' | 'to', group: typeof found): Bill[] => {
    if (!group.length) return []
    const head = {
      billtype,
      createtime: now(),
      creator,
      [side]: check.stock_id,
      memo: check.number,
    }
    const bill = draw(company, { ...head, goods: group.map(lineOf) }, () => world.nextId++)
    post(company, bill)
    return [bill]
  }

  const before = company.bills
  const missing = found.filter(({ difference }) => difference.quantity < 0)
  const surplus = found.filter(({ difference }) => difference.quantity > 0)
  try {
    return [
      ...postBill(KVS_BILLTYPE_LOSE, 'from', missing),
      ...postBill(KVS_BILLTYPE_GET, 'to', surplus),
    ]
  } catch (error) {
    company.bills = before
    throw error
  }
}
