import { KVS_BASICTYPE_WARE, KVS_BILLTYPE_BUY } from '@/core/constants'
import type { WareDetail } from '@/server/contract'
import { Refusal } from '../refusal'
import type { Company } from '../world'
import { postedState, goodsRowsOf, bookingRules, baseQuantity, type Bill } from './bill'
import { checkBill, checkPostable } from './check'
import { money } from './money'
import { averageCosts, movesAt } from './stock'

/**
 * Posts a bill and fixes the cost of its goods: the price paid for purchases, the current average cost for
 * everything else.
 */
export function post(company: Company, bill: Bill) {
  checkBill(company, bill)
  checkPostable(bill)
  const costs = averageCosts(company)
  const isBought = bill.billtype === KVS_BILLTYPE_BUY
  const { stockSign } = bookingRules[bill.billtype]!
  for (const row of goodsRowsOf(bill)) {
    const ware = company.records[KVS_BASICTYPE_WARE].find(({ id }) => id === row.ware_id)!
    const average = costs.get(ware.id) || Number(ware.buyprice) || 0
    row.costsumto = isBought ? row.discountsumto : baseQuantity(row) * average
    row.costprice = money(row.costsumto / row.quantity)
    if (isBought) row.provider_id ||= bill.client_id ?? 0
    if (ware.uselifeactive && stockSign !== undefined)
      row.batch_id = findBatchId(company, row, stockSign === 1)
  }
  bill.billstate = postedState(bill.billtype)
  company.bills = [...company.bills.filter((other) => other !== bill), bill]
}

/**
 * The id of a row's batch. For incoming goods the user types the batch: it is a known one if number and
 * production date match, otherwise a new one. Outgoing goods have a batch that was chosen or typed, or none.
 */
function findBatchId(company: Company, row: WareDetail, isIncoming: boolean): string {
  const { ware_id, prop_value_id, batch_id, blocknumber, productdate, provider_id } = row
  const chosenId = !isIncoming && batch_id
  const move = movesAt(company, { ware_id, prop_value_id }).find(({ row: other }) =>
    chosenId
      ? other.batch_id === batch_id
      : other.blocknumber === blocknumber && (!productdate || other.productdate === productdate),
  )
  if (move) return move.batch_id
  if (chosenId) throw new Refusal('所选批次不存在！')
  return isIncoming ? [blocknumber, productdate, provider_id].join('/') : ''
}
