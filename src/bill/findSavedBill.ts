import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { getBillData, getBillList, type getCheckList } from '@/server'
import type { BillPacket } from '@/server/contract'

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

/** Whether a bill whose saving was not answered has been saved. */
export async function findSavedBill(packet: BillPacket): Promise<boolean> {
  const { billid, billstate } = packet
  if (billid) return S2I((await getBillData(billid))?.billstate) === billstate
  return !!(await findOwnBill(getBillList, packet))
}
