import { S2I } from '@/core/comDriver'
import { BILL_STATE_CANCEL, BILL_STATE_DRAFT } from '@/core/constants'
import { getBillData, kvsaSaveBill } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { isAsSent } from './changedElsewhere'
import { findOwnBill } from './findOwnBill'
import { saveNoted } from './saveNoted'

const isOpen = (billstate: number) => [BILL_STATE_DRAFT, BILL_STATE_CANCEL].includes(billstate)

/** Saves a bill, and not twice where an answer was lost. A draft that was saved without one is gone on with. */
export async function saveOnce(bill: BaseBill, packet: BillPacket) {
  const isNew = !packet.billid
  // An answer may be lost: however the page is left from now on, the list that it came from is read anew.
  bill.form.result = { success: true }
  const { outcome } = await saveNoted(bill, packet, {
    // What is loaded next on the same page is another bill.
    kind: `${bill.loads}`,
    sent: packet,
    async send() {
      bill.controls.number.text = packet.number
      packet.billid = bill.billid
      bill.sent.push(packet)
      await kvsaSaveBill(packet)
      return packet.billstate
    },
    async find() {
      const found = isNew ? await findOwnBill(packet) : await getBillData(packet.billid)
      if (!found || found === 'unsure') return found
      bill.billid = S2I(found.id)
      const billstate = S2I(found.billstate)
      // A draft that was there before does not tell whether it is the old one: it is saved again.
      if (isOpen(billstate)) return isNew && billstate === packet.billstate && billstate
      // What was a draft may have been posted by somebody else, and differently.
      const isOwn = isNew && !isOpen(packet.billstate)
      return isOwn || (await isAsSent({ ...packet, billid: bill.billid })) ? billstate : 'unsure'
    },
    change: isOpen,
  })
  return outcome
}

/** Moves a saved bill on to a state, and not twice where an answer was lost. */
export const stepOnce = (
  { form }: Pick<BaseBill, 'form'>,
  billid: number,
  billstate: number,
  send: (billid: number) => Promise<unknown>,
) =>
  form.sendOnce({
    kind: `${billid} ${billstate}`,
    send: () => send(billid),
    find: async () => S2I((await getBillData(billid)).billstate) === billstate,
  })
