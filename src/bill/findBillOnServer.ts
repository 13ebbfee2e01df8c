import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, KVS_BILLTYPE_CHECK } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

const SECONDS_TO_DAY_END = 86399

/**
 * Whether two totals can belong to the same bill. A missing total fits any other. The sign is ignored, because some
 * servers store the total of a return as a negative number.
 */
function mayBeSameTotal(foundSum: unknown, sentSum: unknown) {
  const found = Math.abs(F2F(foundSum, DECIMAL_SUMTO))
  const sent = Math.abs(F2F(sentSum, DECIMAL_SUMTO))
  const isSumMissing = !found || !sent
  return isSumMissing || found === sent
}

type SentBillInfo = Pick<BillPacket, 'billtype' | 'number' | 'createtime'> & { billsumto?: number }

/**
 * Looks on the server for a new bill or stock check that the current user has sent without getting a response. Two
 * bills can have the same number. So if the time or the total differs from the sent bill, the result is 'unsure'.
 */
export async function findBillOnServer({ billtype, number, createtime, billsumto }: SentBillInfo) {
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
  const isSameTime = String(ownBill.createtime) === formatStamp(createtime)
  // Stock checks have no total.
  const foundSum = 'billsumto' in ownBill ? ownBill.billsumto : undefined
  return isSameTime && mayBeSameTotal(foundSum, billsumto) ? ownBill : 'unsure'
}
