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
   * The goods that came from quick entry, the page on which goods are collected for a bill. Once this bill is saved,
   * they have to be removed from that page.
   */
  lines: CartItem[]
  /** The user was told whether the bill was saved. */
  isTold?: boolean
}

export const sentBillsKey = (billtype: number) => userStorageKey(`bill_cache_${billtype}_sent`)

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
 * Stores a sent bill, or deletes it if it is no longer needed: the user knows whether the bill was saved, and no goods
 * are left to remove from quick entry.
 */
export function storeWhileNeeded(storageKey: string, bill: SentBill) {
  const otherBills = loadOtherSentBills(storageKey, bill.number)
  const isUserInformed = !!bill.isTold
  const hasGoodsInQuickEntry = bill.lines.length > 0
  const isNeeded = !isUserInformed || hasGoodsInQuickEntry
  setCookie(storageKey, isNeeded ? [...otherBills, bill] : otherBills)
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
 * If the user has removed goods from quick entry, also removes them from the stored bills. Otherwise, goods that the
 * user picks anew would be removed from quick entry once a stored bill turns out to be saved.
 */
export function forgetGoodsRemovedFrom(quickEntry: BillCache) {
  const storageKey = sentBillsKey(quickEntry.billtype)
  const billsWithGoods = loadSentBills(storageKey).filter(({ lines }) => lines.length)
  for (const bill of billsWithGoods) {
    const remainingLines = quickEntry.remainingGoodsOf(bill.lines)
    storeWhileNeeded(storageKey, { ...bill, lines: remainingLines })
  }
}
