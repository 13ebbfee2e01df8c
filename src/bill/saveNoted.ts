import { NoAnswer } from '@/core/http'
import type { Command } from '@/framework'
import { getNumber } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { hearFirst } from './lostBills'
import { note, noteOf, noteTold, onTheirWay, placeOf, type SentBill } from './sentBills'

type Page = Pick<BaseBill, 'form'> & Partial<Pick<BaseBill, 'picked' | 'taken' | 'sent'>>
type SentPacket = Pick<BillPacket, 'billid' | 'billtype' | 'number' | 'createtime'> & {
  client_id?: number
}

/**
 * Saves a bill or stock check. A new one is noted meanwhile: its page may be left, or the phone may end the client,
 * and it would be entered once more. Its goods leave what quick entry has collected.
 */
export async function saveNoted<Made>(
  { form, picked, taken: lines = [], sent: earlier = [] }: Page,
  packet: SentPacket,
  command: Command<Made>,
) {
  await hearFirst(form, packet)
  const { billid, billtype, number, createtime, client_id } = packet
  const place = placeOf(billtype)
  const bill: SentBill = { billtype, number, createtime, client_id, lines }
  const wasSent = !!noteOf(place, number)

  const send = async (again: boolean) => {
    if (again && !billid) {
      // The number may be taken by now.
      packet.number = await getNumber(billtype, createtime)
      note(place, bill.number)
      bill.number = packet.number
    }
    if (!billid) note(place, bill.number, bill)
    return command.send(again)
  }
  const save = async () => {
    try {
      const saved = await form.sendOnce({ ...command, send })
      const sold = noteOf(place, bill.number)?.lines ?? lines
      // A draft out of the list may hold goods of quick entry: the next "下单" finds it and takes them out.
      const forget = picked ? note : noteTold
      // An earlier try may have gone out under another number.
      for (const { number } of [bill, ...earlier]) forget(place, number)
      picked?.takeOut(sold)
      return saved
    } catch (error) {
      const isRefused = !(error instanceof NoAnswer)
      // An earlier try may be there all the same.
      if (isRefused && !wasSent) note(place, bill.number)
      // Who has left the page reads that now.
      if (!isRefused && !form.isOpen) noteTold(place, bill.number)
      throw error
    } finally {
      onTheirWay.delete(sent)
    }
  }
  const saving = save()
  const end = saving.then(
    () => 'saved' as const,
    () => 'failed' as const,
  )
  const sent = { place, bill, end }
  onTheirWay.add(sent)
  return saving
}
