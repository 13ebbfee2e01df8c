import { S2I } from '@/core/comDriver'
import { getBillData, getBillEdit, getNumber, kvsaSaveBill } from '@/server'
import type { RecordToSave } from '@/framework'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { reloadOpenerOnClose } from './closing'
import { findBillOnServer } from './findBillOnServer'
import { packageData } from './packet'
import { storeOnDeviceAndSave } from './storeOnDeviceAndSave'
import { isDraft, matchesSentBill, type BillContent } from './billContent'

/** The key by which `SavedThing` recognises other saves of the same bill. Empty for a new bill. */
export const recordKeyOf = ({ billid }: Pick<BaseBill, 'billid'>) => (billid ? `bill${billid}` : '')

/**
 * Saves a bill. If a response got lost, a retry does not create the bill a second time. If other users have changed the
 * bill, the user is asked before their changes are overwritten.
 */
export function saveBillOnce(bill: BaseBill, billstate: number) {
  const packet = packageData(bill, billstate)
  reloadOpenerOnClose(bill.form)
  return storeOnDeviceAndSave(bill, createRecordToSave(bill, packet))
}

function createRecordToSave(
  bill: BaseBill,
  packet: BillPacket,
): RecordToSave<BillContent, BillPacket> {
  const { billtype } = bill
  return {
    name: '单据',
    key: () => recordKeyOf(bill),
    content: () => ({ ...packet, billid: bill.billid }),
    read: async () => (await getBillEdit({ billtype, billid: bill.billid })).bill,
    matches: matchesSentBill,
    isClosed: (onServer) => !isDraft(onServer),
    async findCreated(sent) {
      const found = await findBillOnServer(sent)
      if (!found || found === 'unsure') return found
      return function useIdFromServer() {
        bill.billid = S2I(found.id)
      }
    },
    async renumber() {
      packet.number = await getNumber(billtype, packet.createtime)
      bill.controls.number.text = packet.number
    },
    send: kvsaSaveBill,
  }
}

/** Changes the state of a saved bill. If the response got lost, a retry first checks whether the state was changed. */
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
