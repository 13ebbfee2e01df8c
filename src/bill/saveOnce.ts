import { S2I } from '@/core/comDriver'
import { BILL_STATE_CANCEL, BILL_STATE_DRAFT } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import type { Found } from '@/framework'
import { getBillData, getNumber, kvsaSaveBill } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'
import { forgetNewBill, sendNew } from './lostBill'
import { noteSale } from './lostSale'

/** Whether a bill is posted. Where its saving has left a draft, the bill goes on as that one, with what was changed since. */
async function isPosted(bill: BaseBill, sent: BillPacket): Promise<Found<unknown>> {
  const found = sent.billid ? await getBillData(sent.billid) : await findOwnBill(sent)
  if (!found || found === 'unsure') return found ?? false
  bill.billid = S2I(found.id)
  return ![BILL_STATE_DRAFT, BILL_STATE_CANCEL].includes(S2I(found.billstate))
}

const contentOf = (packet?: BillPacket) => JSON.stringify({ ...packet, billid: 0 })

/**
 * Saves a bill, and not twice where an answer was lost. Answers false when the earlier try has posted it: what
 * was changed since comes too late.
 */
export async function saveOnce(bill: BaseBill, packet: BillPacket): Promise<boolean> {
  const { number, createtime } = bill.controls
  const send = async (again: boolean) => {
    // The number may be taken by now.
    if (again && !bill.billid)
      packet.number = number.text = await getNumber(bill.billtype, createtime.stamp)
    const { sent } = bill
    bill.sent = packet
    // The answer may be lost: however the page is left from now on, the list that it came from is read anew.
    bill.form.result = { success: true }
    noteSale(bill, packet)
    const save = () => kvsaSaveBill({ ...packet, billid: bill.billid })
    try {
      bill.billid = S2I(await (bill.billid ? save() : sendNew(packet, save)))
    } catch (error) {
      if (!(error instanceof NoAnswer)) {
        noteSale(bill)
        bill.sent = sent
      }
      throw error
    }
  }
  const { outcome } = await bill.form.sendOnce({
    sent: contentOf(packet),
    send,
    find: () => isPosted(bill, packet),
  })
  noteSale(bill)
  forgetNewBill(bill.sent!)
  return outcome !== 'late'
}
