import { userStorageKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import type { BillCache, CartItem } from '@/data'
import type { BillPacket } from '@/server/contract'

/**
 * A note about a new bill or stock check that was sent to the server. It is kept on the device until the user knows
 * whether the bill was saved.
 */
export interface SentBill extends Pick<
  BillPacket,
  'billtype' | 'billstate' | 'number' | 'createtime'
> {
  /** The partner, or the store of a stock check. */
  client_id?: number
  billsumto?: number
  /** The goods in this bill that came from quick entry, the page on which goods are collected for a bill. */
  lines: CartItem[]
  /** The user already knows the outcome. The note only remains because its goods may still be in quick entry. */
  isTold?: boolean
}

export const notesKeyOf = (billtype: number) => userStorageKey(`bill_cache_${billtype}_sent`)

/** The notes for one kind of bill. Older clients stored a single note instead of a list. */
export const loadNotes = (storageKey: string) => [getCookie(storageKey) ?? []].flat() as SentBill[]

export const findNote = (storageKey: string, number: string) =>
  loadNotes(storageKey).find((bill) => bill.number === number)

const loadOtherNotes = (storageKey: string, number: string) =>
  loadNotes(storageKey).filter((note) => note.number !== number)

export const deleteNote = (storageKey: string, number: string) =>
  setCookie(storageKey, loadOtherNotes(storageKey, number))

/**
 * Stores a note, in place of an older one about the same bill. If the user knows the outcome and no goods are left to
 * remove from quick entry, the note is not needed any more and is deleted.
 */
export function storeNote(storageKey: string, note: SentBill) {
  const isSettled = note.isTold && !note.lines.length
  if (isSettled) deleteNote(storageKey, note.number)
  else setCookie(storageKey, [...loadOtherNotes(storageKey, note.number), note])
}

export function markBillReported(storageKey: string, number: string) {
  const bill = findNote(storageKey, number)
  if (bill) storeNote(storageKey, { ...bill, isTold: true })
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
 * Updates the notes after the user has removed goods from quick entry by hand. Otherwise, if the user adds the same
 * goods again, they would be removed as soon as the outcome of the earlier bill is known.
 */
export function forgetRemovedGoods(quickEntry: BillCache) {
  const storageKey = notesKeyOf(quickEntry.billtype)
  const notesWithGoods = loadNotes(storageKey).filter(({ lines }) => lines.length)
  for (const note of notesWithGoods)
    storeNote(storageKey, { ...note, lines: quickEntry.remainingOf(note.lines) })
}
