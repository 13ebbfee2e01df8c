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
  storeWhileNeeded,
  type SentBill,
} from './sentBills'

type SentPacket = Omit<SentBill, 'lines' | 'isTold'> & { billid: number; stock_id?: number }

/** Stock checks have a store in place of a customer or supplier. */
const partnerIdOf = ({ client_id, stock_id }: SentPacket) => client_id ?? stock_id

interface Numbered {
  number: string
}

/** The bill or stock check on a page. */
type BillOnPage<Content, Sent extends Content> = Pick<BaseBill, 'form'> &
  Partial<Pick<BaseBill, 'quickEntry' | 'quickEntryLines'>> & { saved: SavedThing<Content, Sent> }

/**
 * Saves a bill or stock check, then removes its goods from quick entry, the page on which goods are collected for a
 * bill. The device remembers a new bill until the server has responded, so that it is not created twice (see
 * lostBills.ts).
 *
 * Pass `targetState` if a second command changes the state of the bill after the save. For example, a stock check is
 * saved as a draft and then posted.
 */
export async function rememberAndSave<Content extends Numbered, Sent extends Content & SentPacket>(
  { form, saved, quickEntry, quickEntryLines = [] }: BillOnPage<Content, Sent>,
  record: RecordToSave<Content, Sent>,
  targetState?: number,
) {
  const packet = record.content()
  const storageKey = sentBillsKey(packet.billtype)
  /** The numbers under which this bill was or will be sent. A retry can use another number than the first attempt. */
  const numbers = [...saved.knownContents, packet].map(({ number }) => number)
  if (!packet.billid)
    await preventDuplicateBill(form, packet.billtype, partnerIdOf(packet), numbers)

  const tracker = createSentBillTracker(storageKey, numbers, quickEntryLines, targetState)
  const send = (content: Sent) => {
    tracker.rememberBeforeSending(content)
    return record.send(content)
  }
  const save = async () => {
    try {
      const outcome = await saved.save({ ...record, send })
      const soldLines = tracker.linesFromQuickEntry()
      tracker.forgetBill()
      // A draft that was opened from the bill list has no `quickEntry`, but can still contain goods from quick entry.
      const quickEntryOfUser = quickEntry ?? getBillCache(packet.billtype)
      quickEntryOfUser?.removeGoods(soldLines)
      return outcome
    } catch (error) {
      tracker.updateAfterFailure(error, form.isOpen)
      throw error
    }
  }
  const runningSave = { storageKey, numbers, saving: save() }
  runningSaves.add(runningSave)
  return runningSave.saving.finally(() => runningSaves.delete(runningSave))
}

/**
 * Updates what the device remembers about one sent bill (a `SentBill`) while this bill is being saved. A retry can send
 * the bill under a new number, which is then added to the list `numbers`.
 */
function createSentBillTracker(
  storageKey: string,
  numbers: string[],
  quickEntryLines: CartItem[],
  targetState?: number,
) {
  /**
   * The number under which the bill is sent for the first time; undefined for a retry. If the server refuses the first
   * attempt, the bill was not created and need not be remembered. If it refuses a retry, the first attempt may still
   * have created the bill.
   */
  let firstAttemptNumber: string | undefined
  const findRememberedBill = () =>
    numbers.map((number) => findSentBill(storageKey, number)).find((bill) => bill)

  return {
    rememberBeforeSending(content: SentPacket) {
      const { billid, billtype, number, createtime, billsumto } = content
      const billstate = targetState ?? content.billstate
      const client_id = partnerIdOf(content)
      const earlierAttempt = findRememberedBill()
      const lines = earlierAttempt?.lines ?? quickEntryLines
      const sentBill = { billtype, billstate, number, createtime, billsumto, client_id, lines }
      const isNewBill = !billid
      if (isNewBill || earlierAttempt) storeWhileNeeded(storageKey, sentBill)
      if (!earlierAttempt) firstAttemptNumber = number
      numbers.push(number)
    },

    /** Returns the goods on this bill that came from quick entry. */
    linesFromQuickEntry: (): CartItem[] => findRememberedBill()?.lines ?? [],

    forgetBill() {
      for (const number of numbers) forgetSentBill(storageKey, number)
    },

    updateAfterFailure(error: unknown, isPageOpen: boolean) {
      const hasNoResponse = error instanceof NoAnswer
      if (!hasNoResponse && firstAttemptNumber) forgetSentBill(storageKey, firstAttemptNumber)
      // If the user has left the page, a dialog says that no response has arrived. A second message is not needed.
      if (hasNoResponse && !isPageOpen) markUserInformed(storageKey, numbers.at(-1)!)
    },
  }
}
