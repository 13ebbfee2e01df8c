import { NoAnswer } from '@/core/http'
import type { SavedThing, Thing } from '@/framework'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { hearFirst } from './lostBills'
import { note, noteOf, noteTold, onTheirWay, placeOf } from './sentBills'

type SentPacket = Pick<BillPacket, 'billid' | 'billtype' | 'number' | 'createtime'> & {
  client_id?: number
}
type Page<Content, Sent extends Content> = Pick<BaseBill, 'form'> &
  Partial<Pick<BaseBill, 'picked' | 'taken'>> & { saved: SavedThing<Content, Sent> }

/**
 * Saves a bill or stock check. A new one is noted meanwhile: its page may be left, or the phone may end the client,
 * and it would be entered once more. Its goods leave what quick entry has collected.
 */
export async function saveNoted<Content, Sent extends Content & SentPacket>(
  { form, saved, picked, taken: lines = [] }: Page<Content, Sent>,
  thing: Thing<Content, Sent>,
) {
  const packet = thing.content()
  await hearFirst(form, packet)
  const place = placeOf(packet.billtype)
  const wasSent = !!noteOf(place, packet.number)
  /** An earlier try may have gone out under another number. */
  const numbers = [...saved.tries, packet].map(({ number }) => number)
  const sent = { place, number: packet.number, end: Promise.resolve<'saved' | 'failed'>('failed') }

  const send = (content: Sent) => {
    const { billid, billtype, number, createtime, client_id } = content
    numbers.push((sent.number = number))
    if (!billid) note(place, number, { billtype, number, createtime, client_id, lines })
    return thing.send(content)
  }
  const save = async () => {
    try {
      const end = await saved.save({ ...thing, send })
      const noted = numbers.map((number) => noteOf(place, number)).find((bill) => bill)
      // A draft out of the list may hold goods of quick entry: the next "下单" finds it and takes them out.
      const forget = picked ? note : noteTold
      for (const number of numbers) forget(place, number)
      picked?.takeOut(noted?.lines ?? [])
      return end
    } catch (error) {
      const isRefused = !(error instanceof NoAnswer)
      // An earlier try may be there all the same.
      if (isRefused && !wasSent) note(place, sent.number)
      // Who has left the page reads that now.
      if (!isRefused && !form.isOpen) noteTold(place, sent.number)
      throw error
    } finally {
      onTheirWay.delete(sent)
    }
  }
  onTheirWay.add(sent)
  const saving = save()
  sent.end = saving.then(
    () => 'saved',
    () => 'failed',
  )
  return saving
}
