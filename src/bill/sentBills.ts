import { userStorageKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import type { BillCache, CartItem } from '@/data'
import type { BillPacket } from '@/server/contract'

/**
 * A new bill or stock check that was sent to the server. The device remembers it until the user knows whether it was
 * saved. How this is used is described in lostBills.ts.
 */
export interface SentBill extends Pick<
  BillPacket,
  'billtype' | 'billstate' | 'number' | 'createtime'
> {
  /** The customer or supplier. For a stock check, this is the store. */
  client_id?: number
  billsumto?: number
  /**
   * The goods in this bill that came from quick entry, the page on which goods are collected for a bill. If the bill
   * was saved, they have to be removed there.
   */
  lines: CartItem[]
  /** The user was told whether the bill was saved. It is only remembered until `lines` are removed from quick entry. */
  isTold?: boolean
}

export const sentBillsKey = (billtype: number) => userStorageKey(`bill_cache_${billtype}_sent`)

/** Loads the remembered bills of one type. */
export function loadSentBills(storageKey: string): SentBill[] {
  const stored = (getCookie(storageKey) ?? []) as SentBill | SentBill[]
  // Older clients stored a single bill instead of a list.
  return Array.isArray(stored) ? stored : [stored]
}

export const findSentBill = (storageKey: string, number: string) =>
  loadSentBills(storageKey).find((bill) => bill.number === number)

const loadOtherSentBills = (storageKey: string, number: string) =>
  loadSentBills(storageKey).filter((bill) => bill.number !== number)

export const forgetSentBill = (storageKey: string, number: string) =>
  setCookie(storageKey, loadOtherSentBills(storageKey, number))

/**
 * Stores a sent bill, or replaces it if it is already stored. A bill that need not be remembered any more is deleted
 * instead: the user knows whether it was saved, and none of its goods have to be removed from quick entry.
 */
export function storeWhileNeeded(storageKey: string, bill: SentBill) {
  const canBeForgotten = bill.isTold && !bill.lines.length
  if (canBeForgotten) forgetSentBill(storageKey, bill.number)
  else setCookie(storageKey, [...loadOtherSentBills(storageKey, bill.number), bill])
}

/** Remembers that the user was told whether this bill was saved. */
export function markUserInformed(storageKey: string, number: string) {
  const bill = findSentBill(storageKey, number)
  if (bill) storeWhileNeeded(storageKey, { ...bill, isTold: true })
}

/** The save requests that are still running, also those of pages that the user has left. */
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
 * Must be called after the user has removed goods from quick entry. Otherwise, if the user adds the same goods again,
 * they would be removed as soon as it turns out that an earlier bill with these goods was saved.
 */
export function forgetGoodsRemovedFrom(quickEntry: BillCache) {
  const storageKey = sentBillsKey(quickEntry.billtype)
  const billsWithGoods = loadSentBills(storageKey).filter(({ lines }) => lines.length)
  for (const bill of billsWithGoods)
    storeWhileNeeded(storageKey, { ...bill, lines: quickEntry.remainingGoodsOf(bill.lines) })
}
