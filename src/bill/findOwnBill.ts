import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, KVS_BILLTYPE_CHECK } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

const DAY = 86399

/** Whether two sums may be the same. Either may be unknown, and servers may keep that of a return with a minus. */
function mayBeSame(...sums: unknown[]) {
  const [one, other] = sums.map((sum) => Math.abs(F2F(sum, DECIMAL_SUMTO)))
  return !one || !other || one === other
}

/**
 * A new bill or stock check of the operator whose saving was not answered, among those of its day. Only one that was made in
 * the same second, of the same sum, is surely the same: two phones may have been given one number.
 */
export async function findOwnBill({
  billtype,
  number,
  createtime,
  billsumto,
}: Pick<BillPacket, 'billtype' | 'number' | 'createtime'> & { billsumto?: number }) {
  const ask = billtype === KVS_BILLTYPE_CHECK ? getCheckList : getBillList
  const startdate = new Date(createtime * 1000).setHours(0, 0, 0, 0) / 1000
  const found = await ask({
    billtype,
    startdate,
    enddate: startdate + DAY,
    searchstr: number,
    pageid: 0,
    pagesize: 100,
  })
  const own = found.detail.find(
    (bill) => bill.number === number && S2I(bill.creator_id) === S2I(lxapp.operator?.id),
  )
  if (!own) return
  const isSure =
    String(own.createtime) === formatStamp(createtime) &&
    mayBeSame('billsumto' in own && own.billsumto, billsumto)
  return isSure ? own : 'unsure'
}
