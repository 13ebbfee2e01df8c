import { NoAnswer } from '@/core/http'
import { getBillCache } from '@/data'
import type { SavedThing, RecordToSave } from '@/framework'
import type { BaseBill } from './BaseBill'
import { reportEarlierBillsFirst } from './lostBills'
import {
  updateNote,
  findNote,
  markReported,
  runningSaves,
  notesKeyOf,
  type SentBill,
} from './sentBills'

type SentPacket = Omit<SentBill, 'lines' | 'isTold'> & { billid: number; stock_id?: number }
const partnerIdOf = ({ client_id, stock_id }: SentPacket) => client_id ?? stock_id
interface Numbered {
  number: string
}
type SavingPage<Content, Sent extends Content> = Pick<BaseBill, 'form'> &
  Partial<Pick<BaseBill, 'quickEntry' | 'quickEntryLines'>> & { saved: SavedThing<Content, Sent> }

/**
 * Saves a bill or stock check. A new one is noted meanwhile: its page may be left, or the phone may end the client,
 * and it would be entered once more. Its goods leave what quick entry has collected. `aim` is the state that it is to
 * reach, be it in another step.
 */
export async function saveWithNote<Content extends Numbered, Sent extends Content & SentPacket>(
  { form, saved, quickEntry: picked, quickEntryLines: taken = [] }: SavingPage<Content, Sent>,
  thing: RecordToSave<Content, Sent>,
  targetState?: number,
) {
  const packet = thing.content()
  const storageKey = notesKeyOf(packet.billtype)
  /** It may have had another number before. */
  const numbers = [...saved.knownContents, packet].map(({ number }) => number)
  if (!packet.billid)
    await reportEarlierBillsFirst(form, packet.billtype, partnerIdOf(packet), numbers)
  const findOwnNote = () =>
    numbers.map((number) => findNote(storageKey, number)).find((bill) => bill)

  /** Of a first try nothing is there once it has been refused; after another one it may be. */
  let firstNumber: string | undefined
  const send = (content: Sent) => {
    const { billid, billtype, number, createtime, billsumto } = content
    const billstate = targetState ?? content.billstate
    const client_id = partnerIdOf(content)
    const earlierNote = findOwnNote()
    const lines = earlierNote?.lines ?? taken
    const newNote = { billtype, billstate, number, createtime, billsumto, client_id, lines }
    if (!billid || earlierNote) updateNote(storageKey, number, newNote)
    if (!earlierNote) firstNumber = number
    numbers.push(number)
    return thing.send(content)
  }
  const save = async () => {
    try {
      const outcome = await saved.save({ ...thing, send })
      const { lines = [] } = findOwnNote() ?? {}
      for (const number of numbers) updateNote(storageKey, number)
      // A draft out of the list may hold goods of quick entry, too.
      const quickEntryGoods = picked ?? getBillCache(packet.billtype)
      quickEntryGoods?.removeGoods(lines)
      return outcome
    } catch (error) {
      if (firstNumber && !(error instanceof NoAnswer)) updateNote(storageKey, firstNumber)
      // Who has left the page reads that now.
      if (error instanceof NoAnswer && !form.isOpen) markReported(storageKey, numbers.at(-1)!)
      throw error
    }
  }
  const runningSave = { place: storageKey, numbers, saving: save() }
  runningSaves.add(runningSave)
  return runningSave.saving.finally(() => runningSaves.delete(runningSave))
}
