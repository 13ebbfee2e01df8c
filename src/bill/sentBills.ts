import { userStorageKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import type { BillCache, CartItem } from '@/data'
import type { BillPacket } from '@/server/contract'

/** A note about a new bill or stock check that was sent. It is kept on the device until the outcome is known. */
export interface SentBill extends Pick<
  BillPacket,
  'billtype' | 'billstate' | 'number' | 'createtime'
> {
  /** The partner, or the store of a stock check. */
  client_id?: number
  billsumto?: number
  /** The goods in this bill that came from quick entry. */
  lines: CartItem[]
  /** The user already knows the outcome. The note only remains because its goods may still be in quick entry. */
  isTold?: boolean
}

export const notesKeyOf = (billtype: number) => userStorageKey(`bill_cache_${billtype}_sent`)

/** The notes for one kind of bill. Older clients stored a single note instead of a list. */
export const loadNotes = (storageKey: string) => [getCookie(storageKey) ?? []].flat() as SentBill[]

export const findNote = (storageKey: string, number: string) =>
  loadNotes(storageKey).find((bill) => bill.number === number)

/**
 * Replaces the note with this bill number by `bill`. The note is deleted if `bill` is missing, or if the user knows the
 * outcome and no goods are left to remove from quick entry.
 */
export function updateNote(storageKey: string, number: string, bill?: SentBill) {
  const others = loadNotes(storageKey).filter((other) => other.number !== number)
  const isSettled = !bill || (bill.isTold && !bill.lines.length)
  setCookie(storageKey, isSettled ? others : [...others, bill])
}

export function markBillReported(storageKey: string, number: string) {
  const bill = findNote(storageKey, number)
  if (bill) updateNote(storageKey, number, { ...bill, isTold: true })
}

/** Saves that are still running, even if their pages were closed. */
export const runningSaves = new Set<{
  storageKey: string
  numbers: string[]
  saving: Promise<unknown>
}>()

export function findRunningSave(storageKey: string, number: string) {
  const saves = [...runningSaves].filter((save) => save.storageKey === storageKey)
  return saves.find(({ numbers }) => numbers.includes(number))?.saving
}

/**
 * Updates the notes after the user has removed goods from quick entry by hand. Otherwise these goods would be removed a
 * second time, together with their bill.
 */
export function forgetRemovedGoods(quickEntry: BillCache) {
  const storageKey = notesKeyOf(quickEntry.billtype)
  for (const bill of loadNotes(storageKey).filter(({ lines }) => lines.length))
    updateNote(storageKey, bill.number, { ...bill, lines: quickEntry.remainingOf(bill.lines) })
}
