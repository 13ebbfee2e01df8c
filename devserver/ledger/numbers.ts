import { getBillName } from '@/trade'
import { formatTimeStamp } from '@/core/comDriver/date'
import { KVS_BILLTYPE_CHECK, PLQ_GATHER_BILLTYPE } from '@/core/constants'
import { letters } from '../letters'
import type { Company } from '../world'

/** Kinds that have no name among the bills. */
const unnamed: Record<number, string | undefined> = {
  [KVS_BILLTYPE_CHECK]: '盘点单',
  [PLQ_GATHER_BILLTYPE]: '订货收款单',
}

const keyOf = (billtype: number, number: string) => `${billtype} ${number}`

/** Whether a number belongs to another bill of its kind, saved or still open with somebody else. */
export function isTaken(
  { bills, numbers }: Company,
  { id, billtype, number }: { id: number; billtype: number; number: string },
  person: number,
): boolean {
  if (bills.find((bill) => bill.id === id)?.number === number) return false
  const holder = numbers.get(keyOf(billtype, number)) ?? person
  return (
    holder !== person || bills.some((bill) => bill.billtype === billtype && bill.number === number)
  )
}

/** The next free number of a kind and day, kept for who asked: "XS261223-0001". */
export function nextNumber(company: Company, billtype: number, date: number, person: number) {
  const caption = unnamed[billtype] ?? getBillName(billtype)
  const name = letters(caption.replace(/单$/, '')).toUpperCase()
  const day = name + formatTimeStamp(date, 'yyyyMMdd').slice(2)
  const used = new Set(
    company.bills.filter((bill) => bill.billtype === billtype).map((bill) => bill.number),
  )
  for (let place = 1; ; place++) {
    const number = `${day}-${String(place).padStart(4, '0')}`
    const key = keyOf(billtype, number)
    if (used.has(number) || company.numbers.has(key)) continue
    company.numbers.set(key, person)
    return number
  }
}
