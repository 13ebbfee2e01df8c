import { S2I } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

const DAY = 86399

/**
 * A new bill or stock check of the operator whose saving was not answered, among those of its day. Only one that was made in
 * the same second is surely the same.
 */
export async function findOwnBill({
  billtype,
  number,
  createtime,
}: Pick<BillPacket, 'billtype' | 'number' | 'createtime'>) {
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
  return own && String(own.createtime) !== formatStamp(createtime) ? 'unsure' : own
}
