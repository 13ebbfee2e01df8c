import { NoAnswer } from '@/core/http'
import { getBillCache } from '@/data'
import type { SavedThing, Thing } from '@/framework'
import type { BaseBill } from './BaseBill'
import { hearFirst } from './lostBills'
import { note, noteOf, noteTold, onTheirWay, placeOf, type SentBill } from './sentBills'

type SentPacket = Omit<SentBill, 'lines' | 'isTold'> & { billid: number; stock_id?: number }
const partnerOf = ({ client_id, stock_id }: SentPacket) => client_id ?? stock_id
interface Numbered {
  number: string
}
type Page<Content, Sent extends Content> = Pick<BaseBill, 'form'> &
  Partial<Pick<BaseBill, 'picked' | 'taken'>> & { saved: SavedThing<Content, Sent> }

/**
 * Saves a bill or stock check. A new one is noted meanwhile: its page may be left, or the phone may end the client,
 * and it would be entered once more. Its goods leave what quick entry has collected. `aim` is the state that it is to
 * reach, be it in another step.
 */
export async function saveNoted<Content extends Numbered, Sent extends Content & SentPacket>(
  { form, saved, picked, taken = [] }: Page<Content, Sent>,
  thing: Thing<Content, Sent>,
  aim?: number,
) {
  const packet = thing.content()
  const place = placeOf(packet.billtype)
  /** It may have had another number before. */
  const numbers = [...saved.said, packet].map(({ number }) => number)
  if (!packet.billid) await hearFirst(form, packet.billtype, partnerOf(packet), numbers)
  const noted = () => numbers.map((number) => noteOf(place, number)).find((bill) => bill)

  /** Of a first try nothing is there once it has been refused; after another one it may be. */
  let first: string | undefined
  const send = (content: Sent) => {
    const { billid, billtype, number, createtime, billsumto } = content
    const billstate = aim ?? content.billstate
    const client_id = partnerOf(content)
    const before = noted()
    const lines = before?.lines ?? taken
    const sent = { billtype, billstate, number, createtime, billsumto, client_id, lines }
    if (!billid || before) note(place, number, sent)
    if (!before) first = number
    numbers.push(number)
    return thing.send(content)
  }
  const save = async () => {
    try {
      const end = await saved.save({ ...thing, send })
      const { lines = [] } = noted() ?? {}
      for (const number of numbers) note(place, number)
      // A draft out of the list may hold goods of quick entry, too.
      const collected = picked ?? getBillCache(packet.billtype)
      collected?.takeOut(lines)
      return end
    } catch (error) {
      if (first && !(error instanceof NoAnswer)) note(place, first)
      // Who has left the page reads that now.
      if (error instanceof NoAnswer && !form.isOpen) noteTold(place, numbers.at(-1)!)
      throw error
    }
  }
  const own = { place, numbers, saving: save() }
  onTheirWay.add(own)
  return own.saving.finally(() => onTheirWay.delete(own))
}
