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

export const sentBillsKey = (billtype: number) => userStorageKey(`bill_cache_${billtype}_sent`)

/** The notes for one kind of bill. Older clients stored a single note instead of a list. */
export const loadSentBills = (storageKey: string) =>
  [getCookie(storageKey) ?? []].flat() as SentBill[]

export const findSentBill = (storageKey: string, number: string) =>
  loadSentBills(storageKey).find((bill) => bill.number === number)

const loadOtherSentBills = (storageKey: string, number: string) =>
  loadSentBills(storageKey).filter((note) => note.number !== number)

export const forgetSentBill = (storageKey: string, number: string) =>
  setCookie(storageKey, loadOtherSentBills(storageKey, number))

/**
 * Stores a note, in place of an older one about the same bill. If the user knows the outcome and no goods are left to
 * remove from quick entry, the note is not needed any more and is deleted.
 */
export function storeSentBill(storageKey: string, note: SentBill) {
  const isSettled = note.isTold && !note.lines.length
  if (isSettled) forgetSentBill(storageKey, note.number)
  else setCookie(storageKey, [...loadOtherSentBills(storageKey, note.number), note])
}

export function markUserInformed(storageKey: string, number: string) {
  const bill = findSentBill(storageKey, number)
  if (bill) storeSentBill(storageKey, { ...bill, isTold: true })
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
  const storageKey = sentBillsKey(quickEntry.billtype)
  const notesWithGoods = loadSentBills(storageKey).filter(({ lines }) => lines.length)
  for (const note of notesWithGoods)
    storeSentBill(storageKey, { ...note, lines: quickEntry.remainingGoodsOf(note.lines) })
}
