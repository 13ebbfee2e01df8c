import { S2I } from '@/core/comDriver'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import type { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

const DAY = 86399

/**
 * A new bill of the operator whose saving was not answered, among those of its day. Only one that was made in
 * the same second is surely the same.
 */
export async function findOwnBill(
  ask: typeof getBillList | typeof getCheckList,
  { billtype, number, createtime }: Pick<BillPacket, 'billtype' | 'number' | 'createtime'>,
) {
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
  return own && String(own.createtime) !== formatStamp(createtime) ? 'unsure' : own
}
