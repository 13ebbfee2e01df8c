import { S2I } from '@/core/comDriver'
import { getBillData, getBillEdit, getNumber, kvsaSaveBill } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'
import { packageData } from './packet'
import { saveWithNote } from './saveWithNote'
import { isClosed, matchesSentBill, type BillContent } from './billContent'

/** Names a bill that is there already. */
export const recordKeyOf = ({ billid }: Pick<BaseBill, 'billid'>) => (billid ? `bill${billid}` : '')

/** Saves a bill, neither twice nor over what others have written. */
export function saveBillOnce(bill: BaseBill, billstate: number) {
  const { billtype } = bill
  const packet = packageData(bill, billstate)
  // An answer may be lost: however the page is left from now on, the list that it came from is read anew.
  bill.form.result = { success: true }
  return saveWithNote<BillContent, BillPacket>(bill, {
    name: '单据',
    key: () => recordKeyOf(bill),
    content: () => ({ ...packet, billid: bill.billid }),
    read: async () => (await getBillEdit({ billtype, billid: bill.billid })).bill,
    matches: matchesSentBill,
    isClosed,
    async findCreated(sent) {
      const ownBill = await findOwnBill(sent)
      return ownBill && ownBill !== 'unsure' ? () => (bill.billid = S2I(ownBill.id)) : ownBill
    },
    async renumber() {
      packet.number = await getNumber(billtype, packet.createtime)
      bill.controls.number.text = packet.number
    },
    send: kvsaSaveBill,
  })
}

/** Moves a saved bill on to a state, and not twice where an answer was lost. */
export const changeStateOnce = (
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
