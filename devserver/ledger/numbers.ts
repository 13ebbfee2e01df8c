import { getBillName } from '@/trade'
import { formatTimeStamp } from '@/core/comDriver/date'
import { KVS_BILLTYPE_CHECK, PLQ_GATHER_BILLTYPE } from '@/core/constants'
import { pinyinInitials } from '../pinyinInitials'
import type { Company } from '../world'

/** Names of bill types that `getBillName` does not know. */
const otherNames: Record<number, string | undefined> = {
  [KVS_BILLTYPE_CHECK]: '盘点单',
  [PLQ_GATHER_BILLTYPE]: '订货收款单',
}

const numberKey = (billtype: number, number: string) => `${billtype} ${number}`

/** Whether a number is used by another bill of the same type, or reserved for another person. */
export function isNumberTaken(
  { bills, numbers }: Company,
  { id, billtype, number }: { id: number; billtype: number; number: string },
  personId: number,
): boolean {
  if (bills.find((bill) => bill.id === id)?.number === number) return false
  const holder = numbers.get(numberKey(billtype, number)) ?? personId
  return (
    holder !== personId ||
    bills.some((bill) => bill.billtype === billtype && bill.number === number)
  )
}

/** Returns the next free number for a bill type and a day, like "XS261223-0001", and reserves it for a person. */
export function nextNumber(company: Company, billtype: number, date: number, personId: number) {
  const caption = otherNames[billtype] ?? getBillName(billtype)
  const name = pinyinInitials(caption.replace(/单$/, '')).toUpperCase()
  const day = name + formatTimeStamp(date, 'yyyyMMdd').slice(2)
  const used = new Set(
    company.bills.filter((bill) => bill.billtype === billtype).map((bill) => bill.number),
  )
  for (let serial = 1; ; serial++) {
    const number = `${day}-${String(serial).padStart(4, '0')}`
    const key = numberKey(billtype, number)
    if (used.has(number) || company.numbers.has(key)) continue
    company.numbers.set(key, personId)
    return number
  }
}
