import { F2F, S2I } from '@/core/comDriver'
import { DECIMAL_SUMTO, KVS_BILLTYPE_CHECK } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillList, getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

const SECONDS_TO_DAY_END = 86399

/** Whether two sums may be the same. Either may be unknown, and servers may keep that of a return with a minus. */
function mayBeSameSum(...sums: unknown[]) {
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
