import { S2I } from '@/core/comDriver'
import { getBillData, getBillEdit, getNumber, kvsaSaveBill } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'
import { packageData } from './packet'
import { rememberAndSave } from './rememberAndSave'
import { isClosed, matchesSentBill, type BillContent } from './billContent'

/** Identifies a saved bill. A new one has no key yet. */
export const recordKeyOf = ({ billid }: Pick<BaseBill, 'billid'>) => (billid ? `bill${billid}` : '')

/** Saves a bill. It is not created twice, and changes made by others are not overwritten without a question. */
export function saveBillOnce(bill: BaseBill, billstate: number) {
  const { billtype } = bill
  const packet = packageData(bill, billstate)
  // The bill may be saved even if no response arrives. With this result, the bill list is reloaded in any case when the
  // page closes.
  bill.form.result = { success: true }
  return rememberAndSave<BillContent, BillPacket>(bill, {
    name: '单据',
    key: () => recordKeyOf(bill),
    content: () => ({ ...packet, billid: bill.billid }),
    read: async () => (await getBillEdit({ billtype, billid: bill.billid })).bill,
    matches: matchesSentBill,
    isClosed,
    async findCreated(sent) {
      const ownBill = await findOwnBill(sent)
      if (!ownBill || ownBill === 'unsure') return ownBill
      return () => (bill.billid = S2I(ownBill.id))
    },
    async renumber() {
      packet.number = await getNumber(billtype, packet.createtime)
      bill.controls.number.text = packet.number
    },
    send: kvsaSaveBill,
  })
}

/** Changes the state of a saved bill, but not a second time if a response was lost. */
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
