import { NoAnswer } from '@/core/http'
import { getBillCache } from '@/data'
import type { SavedThing, RecordToSave } from '@/framework'
import type { BaseBill } from './BaseBill'
import { reportEarlierBillsFirst } from './lostBills'
import {
  updateNote,
  findNote,
  markBillReported,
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
 * Saves a bill or stock check. While a new bill is unconfirmed, a note about it is kept on the device (see
 * lostBills.ts). After a success, the goods of the bill are removed from quick entry. `targetState` is needed if a
 * further command will change the state after the save: the note then contains this final state.
 */
export async function saveWithNote<Content extends Numbered, Sent extends Content & SentPacket>(
  { form, saved, quickEntry, quickEntryLines = [] }: SavingPage<Content, Sent>,
  record: RecordToSave<Content, Sent>,
  targetState?: number,
) {
  const packet = record.content()
  const storageKey = notesKeyOf(packet.billtype)
  /** The numbers of this bill in all its attempts. A retry may have used another number. */
  const numbers = [...saved.knownContents, packet].map(({ number }) => number)
  if (!packet.billid)
    await reportEarlierBillsFirst(form, packet.billtype, partnerIdOf(packet), numbers)
  const findOwnNote = () =>
    numbers.map((number) => findNote(storageKey, number)).find((note) => note)

  /**
   * The number of the bill, if this is its first attempt. If the first attempt is refused, the bill does not exist and
   * its note is deleted. If a later attempt is refused, the note stays: an earlier one may have been carried out.
   */
  let firstAttemptNumber: string | undefined
  const storeNote = (content: Sent) => {
    const { billid, billtype, number, createtime, billsumto } = content
    const billstate = targetState ?? content.billstate
    const client_id = partnerIdOf(content)
    const earlierNote = findOwnNote()
    const lines = earlierNote?.lines ?? quickEntryLines
    const newNote = { billtype, billstate, number, createtime, billsumto, client_id, lines }
    if (!billid || earlierNote) updateNote(storageKey, number, newNote)
    if (!earlierNote) firstAttemptNumber = number
    numbers.push(number)
  }
  const deleteNotes = () => {
    for (const number of numbers) updateNote(storageKey, number)
  }
  const updateNoteAfterFailure = (error: unknown) => {
    const isUnconfirmed = error instanceof NoAnswer
    if (firstAttemptNumber && !isUnconfirmed) updateNote(storageKey, firstAttemptNumber)
    // If the page was closed, its form reports the missing response itself.
    if (isUnconfirmed && !form.isOpen) markBillReported(storageKey, numbers.at(-1)!)
  }

  const send = (content: Sent) => {
    storeNote(content)
    return record.send(content)
  }
  const save = async () => {
    try {
      const outcome = await saved.save({ ...record, send })
      const soldLines = findOwnNote()?.lines ?? []
      deleteNotes()
      // A draft that was opened from the bill list can also contain goods from quick entry.
      const soldQuickEntry = quickEntry ?? getBillCache(packet.billtype)
      soldQuickEntry?.removeGoods(soldLines)
      return outcome
    } catch (error) {
      updateNoteAfterFailure(error)
      throw error
    }
  }
  const runningSave = { storageKey, numbers, saving: save() }
  runningSaves.add(runningSave)
  return runningSave.saving.finally(() => runningSaves.delete(runningSave))
}
