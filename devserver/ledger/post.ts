import { KVS_BASICTYPE_WARE, KVS_BILLTYPE_BUY } from '@/core/constants'
import type { WareDetail } from '@/server/contract'
import { Refusal } from '../refusal'
import type { Company } from '../world'
import { postedState, goodsRowsOf, bookingRules, baseQuantity, type Bill } from './bill'
import { checkBill, checkPostable } from './check'
import { money } from './money'
import { averageCosts, movesAt } from './stock'

/**
 * Enters a bill into the books. What its goods cost is fixed now: the price paid for what was bought, the
 * average of what is there for everything else.
 */
export function post(company: Company, bill: Bill) {
  checkBill(company, bill)
  checkPostable(bill)
  const costs = averageCosts(company)
  const isBought = bill.billtype === KVS_BILLTYPE_BUY
  const { stockSign: goods } = bookingRules[bill.billtype]!
  for (const row of goodsRowsOf(bill)) {
    const ware = company.records[KVS_BASICTYPE_WARE].find(({ id }) => id === row.ware_id)!
    const average = costs.get(ware.id) || Number(ware.buyprice) || 0
    row.costsumto = isBought ? row.discountsumto : baseQuantity(row) * average
    row.costprice = money(row.costsumto / row.quantity)
    if (isBought) row.provider_id ||= bill.client_id ?? 0
    if (ware.uselifeactive && goods !== undefined)
      row.batch_id = findBatchId(company, row, goods === 1)
  }
  bill.billstate = postedState(bill.billtype)
  company.bills = [...company.bills.filter((other) => other !== bill), bill]
}

/**
 * The batch of a row. Goods that come in have theirs typed: it is one that is known by its number and day, or
 * a new one. Others were picked from a batch, or typed too, or come from none in particular.
 */
function findBatchId(company: Company, row: WareDetail, isIncoming: boolean): string {
  const { ware_id, prop_value_id, batch_id, blocknumber, productdate, provider_id } = row
  const picked = !isIncoming && batch_id
  const known = movesAt(company, { ware_id, prop_value_id }).find(({ row: other }) =>
    picked
      ? other.batch_id === batch_id
      : other.blocknumber === blocknumber && (!productdate || other.productdate === productdate),
  )
  if (known) return known.batch_id
  if (picked) throw new Refusal('所选批次不存在！')
  return isIncoming ? [blocknumber, productdate, provider_id].join('/') : ''
}
