import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, KVS_BILLTYPE_CHECK } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

const SECONDS_TO_DAY_END = 86399

/**
 * Whether two totals can belong to the same bill. An unknown total matches any other. The sign is ignored, because some
 * servers store the total of a return as a negative number.
 */
function mayBeSameSum(...sums: unknown[]) {
  const [one, other] = sums.map((sum) => Math.abs(F2F(sum, DECIMAL_SUMTO)))
  return !one || !other || one === other
}

/**
 * Looks for a new bill or stock check of the current user whose save got no response. Two phones can be given the same
 * number, so the time and the total must match too. If they do not, the result is 'unsure'.
 */
export async function findOwnBill({
  billtype,
  number,
  createtime,
  billsumto,
}: Pick<BillPacket, 'billtype' | 'number' | 'createtime'> & { billsumto?: number }) {
  const getList = billtype === KVS_BILLTYPE_CHECK ? getCheckList : getBillList
  const startdate = new Date(createtime * 1000).setHours(0, 0, 0, 0) / 1000
  const list = await getList({
    billtype,
    startdate,
    enddate: startdate + SECONDS_TO_DAY_END,
    searchstr: number,
    pageid: 0,
    pagesize: 100,
  })
  const ownBill = list.detail.find(
    (bill) => bill.number === number && S2I(bill.creator_id) === S2I(lxapp.operator?.id),
  )
  if (!ownBill) return
  const isSure =
    String(ownBill.createtime) === formatStamp(createtime) &&
    mayBeSameSum('billsumto' in ownBill && ownBill.billsumto, billsumto)
  return isSure ? ownBill : 'unsure'
}
