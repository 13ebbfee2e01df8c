import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import type { BillCache, CartItem } from '@/data'
import type { BillPacket } from '@/server/contract'

/** A new bill or stock check that was sent, noted on the device until it is known what has become of it. */
export interface SentBill extends Pick<
  BillPacket,
  'billtype' | 'billstate' | 'number' | 'createtime'
> {
  /** The partner that it was made with; of a stock check its store. */
  client_id?: number
  billsumto?: number
  /** The goods of quick entry in it. */
  lines: CartItem[]
  /** Its operator has heard of it; only its goods are still to be settled. */
  isTold?: boolean
}

export const notesKeyOf = (billtype: number) => `${getCookieKey()}bill_cache_${billtype}_sent`

/** The notes of a kind of bills. Devices may still hold a single one in place of a list. */
export const loadNotes = (storageKey: string) => [getCookie(storageKey) ?? []].flat() as SentBill[]

export const findNote = (storageKey: string, number: string) =>
  loadNotes(storageKey).find((bill) => bill.number === number)

/** Puts another note in the place of that of a number, as long as something of the bill is left to settle. */
export function updateNote(storageKey: string, number: string, bill?: SentBill) {
  const others = loadNotes(storageKey).filter((other) => other.number !== number)
  const isSettled = !bill || (bill.isTold && !bill.lines.length)
  setCookie(storageKey, isSettled ? others : [...others, bill])
}

export function markReported(storageKey: string, number: string) {
  const bill = findNote(storageKey, number)
  if (bill) updateNote(storageKey, number, { ...bill, isTold: true })
}

/** The bills that are being saved, also after their pages were left. */
export const runningSaves = new Set<{
  place: string
  numbers: string[]
  saving: Promise<unknown>
}>()

/** Goods that the operator takes out of quick entry by hand do not leave it once more with the bill they are in. */
export function forgetRemovedGoods(quickEntry: BillCache) {
  const storageKey = notesKeyOf(quickEntry.billtype)
  for (const bill of loadNotes(storageKey).filter(({ lines }) => lines.length))
    updateNote(storageKey, bill.number, { ...bill, lines: quickEntry.remainingOf(bill.lines) })
}
