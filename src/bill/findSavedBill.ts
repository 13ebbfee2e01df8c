import { S2I } from '@/core/comDriver'
import { BILL_STATE_DRAFT } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import { getBillData, getBillList, type getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'

const DAY = 86399

/** The operator's own bill of a number, among those of its day. */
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
  return found.detail.find(
    (bill) => bill.number === number && S2I(bill.creator_id) === S2I(lxapp.operator?.id),
  )
}

/**
 * Whether a bill whose saving was not answered is done. Where that has left a draft it is not: the bill goes
 * on as that draft, and what was changed since comes with it.
 */
export async function findSavedBill(bill: BaseBill, packet: BillPacket): Promise<boolean> {
  const { billid, createtime } = packet
  const found = billid ? await getBillData(billid) : await findOwnBill(getBillList, packet)
  // A number can also have been typed that another draft has.
  const isOurs = !!billid || String(found?.createtime) === formatStamp(createtime)
  const isDraft = isOurs && S2I(found?.billstate) === BILL_STATE_DRAFT
  if (isDraft) bill.billid = S2I(found?.id)
  return !!found && !isDraft
}
