import { NoAnswer } from '@/core/http'
import { getBillCache, type CartItem } from '@/data'
import type { SavedThing, RecordToSave } from '@/framework'
import type { BaseBill } from './BaseBill'
import { preventDuplicateBill } from './lostBills'
import {
  forgetSentBill,
  findSentBill,
  markUserInformed,
  sentBillsKey,
  runningSaves,
  storeSentBill,
  type SentBill,
} from './sentBills'

type SentPacket = Omit<SentBill, 'lines' | 'isTold'> & { billid: number; stock_id?: number }
/** Stock checks have a store instead of a partner. */
const partnerIdOf = ({ client_id, stock_id }: SentPacket) => client_id ?? stock_id
interface Numbered {
  number: string
}
type SavingPage<Content, Sent extends Content> = Pick<BaseBill, 'form'> &
  Partial<Pick<BaseBill, 'quickEntry' | 'quickEntryLines'>> & { saved: SavedThing<Content, Sent> }

/**
 * Saves a bill or stock check, then removes its goods from quick entry. Until the server has responded to the save of a
 * new bill, a note about the bill is kept on the device (see lostBills.ts).
 *
 * The note also contains the state that the bill will have. Pass `targetState` if a second command sets that state
 * after the save.
 */
export async function rememberAndSave<Content extends Numbered, Sent extends Content & SentPacket>(
  { form, saved, quickEntry, quickEntryLines = [] }: SavingPage<Content, Sent>,
  record: RecordToSave<Content, Sent>,
  targetState?: number,
) {
  const packet = record.content()
  const storageKey = sentBillsKey(packet.billtype)
  /** All numbers under which this bill was sent. A retry can use another number than the first attempt. */
  const numbers = [...saved.knownContents, packet].map(({ number }) => number)
  if (!packet.billid)
    await preventDuplicateBill(form, packet.billtype, partnerIdOf(packet), numbers)

  const notes = createSentBillTracker(storageKey, numbers, quickEntryLines, targetState)
  const send = (content: Sent) => {
    notes.rememberBeforeSending(content)
    return record.send(content)
  }
  const save = async () => {
    try {
      const outcome = await saved.save({ ...record, send })
      const soldLines = notes.takeSoldLines()
      // A draft that was opened from the bill list has no `quickEntry`, but can still contain goods from there.
      const soldQuickEntry = quickEntry ?? getBillCache(packet.billtype)
      soldQuickEntry?.removeGoods(soldLines)
      return outcome
    } catch (error) {
      notes.forgetIfRefused(error, form.isOpen)
      throw error
    }
  }
  const runningSave = { storageKey, numbers, saving: save() }
  runningSaves.add(runningSave)
  return runningSave.saving.finally(() => runningSaves.delete(runningSave))
}

/** Keeps the note about one bill up to date while the bill is saved. Adds each number that is sent to `numbers`. */
function createSentBillTracker(
  storageKey: string,
  numbers: string[],
  quickEntryLines: CartItem[],
  targetState?: number,
) {
  /**
   * The number of the bill, if it is sent for the first time. If the server refuses the first attempt, the bill does not
   * exist and its note is deleted. If it refuses a retry, the note stays, because the first attempt may have created the
   * bill.
   */
  let firstAttemptNumber: string | undefined
  const findOwnNote = () =>
    numbers.map((number) => findSentBill(storageKey, number)).find((note) => note)

  return {
    rememberBeforeSending(content: SentPacket) {
      const { billid, billtype, number, createtime, billsumto } = content
      const billstate = targetState ?? content.billstate
      const client_id = partnerIdOf(content)
      const earlierNote = findOwnNote()
      const lines = earlierNote?.lines ?? quickEntryLines
      const newNote = { billtype, billstate, number, createtime, billsumto, client_id, lines }
      if (!billid || earlierNote) storeSentBill(storageKey, newNote)
      if (!earlierNote) firstAttemptNumber = number
      numbers.push(number)
    },

    /** Returns the goods on the bill that came from quick entry. */
    takeSoldLines(): CartItem[] {
      const soldLines = findOwnNote()?.lines ?? []
      for (const number of numbers) forgetSentBill(storageKey, number)
      return soldLines
    },

    forgetIfRefused(error: unknown, isPageOpen: boolean) {
      const isUnconfirmed = error instanceof NoAnswer
      if (firstAttemptNumber && !isUnconfirmed) forgetSentBill(storageKey, firstAttemptNumber)
      // After its page was closed, the form itself tells the user that no response has arrived.
      if (isUnconfirmed && !isPageOpen) markUserInformed(storageKey, numbers.at(-1)!)
    },
  }
}
