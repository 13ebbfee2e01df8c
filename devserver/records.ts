import {
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROP_VALUE,
  KVS_BASICTYPE_WARE,
} from '@/core/constants'
import { partnerKinds } from '@/trade'
import type { Basic } from '@/server/contract'
import { pinyinInitials } from './pinyinInitials'
import { Refusal } from './refusal'
import type { Company } from './world'

/** The list that holds the records of a type. Partners of all kinds share one list. */
export const tableOf = ({ records }: Company, basictype: number): Basic[] =>
  (records[partnerKinds[basictype] ? KVS_BASICTYPE_CLIENT : basictype] ??= [])

/** The values of a property are stored inside its record. */
const propertyValues = ({ id: prop_id, props }: Basic) =>
  ((props ?? []) as Basic[]).map((value) => ({ ...value, prop_id }))

export function recordsOf(company: Company, basictype: number): Basic[] {
  if (basictype === KVS_BASICTYPE_PROP_VALUE)
    return tableOf(company, KVS_BASICTYPE_PROP).flatMap(propertyValues)
  const kinds = partnerKinds[basictype]
  return tableOf(company, basictype).filter(
    ({ clienttype }) => !kinds || kinds.includes(Number(clienttype)),
  )
}

/** Finds a record of the company. Refuses the request if there is none or if it was deleted. */
export function requireRecord(company: Company, basictype: number, id: unknown): Basic {
  const record = recordsOf(company, basictype).find((entry) => entry.id === Number(id))
  if (!record || record.deleted) throw new Refusal('记录不存在！')
  return record
}

const wareFields = () => ({ isactive: 0, tag: [], unit: [], prop: [], sku: [], price: [] })

/** A new record with the default values that lists need, e.g. for `isstop`. */
export const createRecord = (
  basictype: number,
  id: number,
  name: string,
  index: number,
): Basic => ({
  id,
  name,
  code: String(index + 1).padStart(4, '0'),
  pinyin: pinyinInitials(name),
  orderno: index,
  memo: '',
  isstop: 0,
  deleted: 0,
  updateflag: id,
  parent_id: 0,
  ...(basictype === KVS_BASICTYPE_WARE && wareFields()),
})
