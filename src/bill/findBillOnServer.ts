import { F2F, S2I, createEndStame } from '@/core/comDriver'
import { DECIMAL_SUMTO, KVS_BILLTYPE_CHECK } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

/** Returns the first and the last second of the day to which a time belongs. */
function dayRange(time: number) {
  const startdate = new Date(time * 1000).setHours(0, 0, 0, 0) / 1000
  return { startdate, enddate: createEndStame(startdate) }
}

/**
 * Whether two totals can belong to the same bill. A missing total fits any other. The sign is ignored, because some
 * servers store the total of a return as a negative number.
 */
function mayBeSameTotal(foundSum: unknown, sentSum: unknown) {
  const amountWithoutSign = (sum: unknown) => Math.abs(F2F(sum, DECIMAL_SUMTO))
  const found = amountWithoutSign(foundSum)
  const sent = amountWithoutSign(sentSum)
  const isTotalMissing = !found || !sent
  return isTotalMissing || found === sent
}

type SentBillInfo = Pick<BillPacket, 'billtype' | 'number' | 'createtime'> & { billsumto?: number }

/**
 * Looks on the server for a new bill or stock check that the current user has sent without getting a response. Returns
 * 'unsure' if a bill has the same number but another time or total, because it may be a different bill.
 */
export async function findBillOnServer({ billtype, number, createtime, billsumto }: SentBillInfo) {
  const getList = billtype === KVS_BILLTYPE_CHECK ? getCheckList : getBillList
  const list = await getList({
    billtype,
    ...dayRange(createtime),
    searchstr: number,
    pageid: 0,
    pagesize: 100,
  })
  const ownBill = list.detail.find(
    (bill) => bill.number === number && S2I(bill.creator_id) === S2I(lxapp.operator?.id),
  )
  if (!ownBill) return
  const isSameTime = String(ownBill.createtime) === formatStamp(createtime)
  // Stock checks have no total (`billsumto`).
  const foundSum = 'billsumto' in ownBill ? ownBill.billsumto : undefined
  return isSameTime && mayBeSameTotal(foundSum, billsumto) ? ownBill : 'unsure'
}
