import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { getBillData, getBillList } from '@/server'
import type { BillPacket } from '@/server/contract'

const DAY = 86399

/** Whether a bill whose saving was not answered has been saved: by its number and creator among those of its day. */
export async function findSavedBill(packet: BillPacket): Promise<boolean> {
  const { billid, billstate, billtype, number, createtime } = packet
  if (billid) return S2I((await getBillData(billid))?.billstate) === billstate
  const startdate = new Date(createtime * 1000).setHours(0, 0, 0, 0) / 1000
  const found = await getBillList({
    billtype,
    startdate,
    enddate: startdate + DAY,
    searchstr: number,
    pageid: 0,
    pagesize: 100,
  })
  return found.detail.some(
    (bill) => bill.number === number && S2I(bill.creator_id) === S2I(lxapp.operator?.id),
  )
}
