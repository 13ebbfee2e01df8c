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

/** Returns the id of the customer or supplier, or of the store for a stock check. */
const partnerIdOf = ({ client_id, stock_id }: SentPacket) => client_id ?? stock_id

interface Numbered {
  number: string
}

/** The parts of a bill or stock check on its page that `storeOnDeviceAndSave` needs. */
type BillOnPage<Content, Sent extends Content> = Pick<BaseBill, 'form'> &
  Partial<Pick<BaseBill, 'quickEntry' | 'quickEntryLines'>> & { saved: SavedThing<Content, Sent> }

/**
 * Saves a bill or stock check, then removes its goods from quick entry (the page on which goods are collected for a
 * bill). The device remembers a new bill until the server has responded, so that the bill is not created twice (see
 * lostBills.ts).
 *
 * Pass `targetState` if a second command changes the state after the save, e.g. to post a stock check that is saved as
 * a draft.
 */
export async function storeOnDeviceAndSave<
  Content extends Numbered,
  Sent extends Content & SentPacket,
>(
  { form, saved, quickEntry, quickEntryLines = [] }: BillOnPage<Content, Sent>,
  record: RecordToSave<Content, Sent>,
  targetState?: number,
) {
  const packet = record.content()
  const storageKey = sentBillsKey(packet.billtype)
  /** All numbers under which this bill was or will be sent. A new bill can get another number for a retry. */
  const numbers = [...saved.knownContents, packet].map(({ number }) => number)
  if (!packet.billid)
    await preventDuplicateBill(form, packet.billtype, partnerIdOf(packet), numbers)

  const tracker = createSentBillTracker(storageKey, numbers, quickEntryLines, targetState)
  const send = (content: Sent) => {
    tracker.storeBeforeSending(content)
    return record.send(content)
  }
  const removeSoldGoods = () => {
    const soldLines = tracker.linesFromQuickEntry()
    tracker.forgetBill()
    // A draft opened from the bill list has no `quickEntry`, but quick entry may still contain its goods.
    const usedQuickEntry = quickEntry ?? getBillCache(packet.billtype)
    usedQuickEntry?.removeGoods(soldLines)
  }
  const updateAfterFailure = (error: unknown) => {
    const isRefused = !(error instanceof NoAnswer)
    // If the user has left the page, `form.showFailure` says in a dialog that the bill may have been saved.
    const dialogInformsUser = !form.isOpen
    if (isRefused) tracker.forgetRefusedBill()
    else if (dialogInformsUser) markUserInformed(storageKey, numbers.at(-1)!)
  }
  const save = async () => {
    try {
      const outcome = await saved.save({ ...record, send })
      removeSoldGoods()
      return outcome
    } catch (error) {
      updateAfterFailure(error)
      throw error
    }
  }
  const runningSave = { storageKey, numbers, saving: save() }
  runningSaves.add(runningSave)
  return runningSave.saving.finally(() => runningSaves.delete(runningSave))
}

const createSentBill = (
  content: SentPacket,
  lines: CartItem[],
  billstate = content.billstate,
): SentBill => {
  const { billtype, number, createtime, billsumto } = content
  const client_id = partnerIdOf(content)
  return { billtype, number, createtime, billsumto, billstate, client_id, lines }
}

/**
 * Returns functions that keep the device's list of sent bills up to date during a save. `storeBeforeSending` also adds
 * the number of the bill to `numbers`.
 */
function createSentBillTracker(
  storageKey: string,
  numbers: string[],
  quickEntryLines: CartItem[],
  targetState?: number,
) {
  /** The number under which the bill is sent for the first time. Undefined if this save is a retry. */
  let firstAttemptNumber: string | undefined
  const findStoredBill = () => {
    const storedBills = numbers.map((number) => findSentBill(storageKey, number))
    return storedBills.find((bill) => bill !== undefined)
  }
  const store = (content: SentPacket, lines: CartItem[]) =>
    storeWhileNeeded(storageKey, createSentBill(content, lines, targetState))

  return {
    storeBeforeSending(content: SentPacket) {
      const earlierAttempt = findStoredBill()
      if (earlierAttempt) store(content, earlierAttempt.lines)
      else {
        firstAttemptNumber = content.number
        const isNewBill = !content.billid
        if (isNewBill) store(content, quickEntryLines)
      }
      numbers.push(content.number)
    },

    linesFromQuickEntry: (): CartItem[] => findStoredBill()?.lines ?? [],

    forgetBill() {
      for (const number of numbers) forgetSentBill(storageKey, number)
    },

    /** Forgets a refused bill, but not after a retry: an earlier attempt may have saved the bill. */
    forgetRefusedBill() {
      if (firstAttemptNumber) forgetSentBill(storageKey, firstAttemptNumber)
    },
  }
}
