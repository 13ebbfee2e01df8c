import {
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROP_VALUE,
} from '@/core/constants'
import { partnerKinds } from '@/trade'
import type { Basic } from '@/server/contract'
import { Refusal } from './refusal'
import type { Company } from './world'

/** The records of a type; partners of every kind lie together. */
export const tableOf = ({ records }: Company, basictype: number): Basic[] =>
  (records[partnerKinds[basictype] ? KVS_BASICTYPE_CLIENT : basictype] ??= [])

/** The values of a property lie within it. */
const valuesOf = ({ id: prop_id, props }: Basic) =>
  ((props ?? []) as Basic[]).map((value) => ({ ...value, prop_id }))

export function recordsOf(company: Company, basictype: number): Basic[] {
  if (basictype === KVS_BASICTYPE_PROP_VALUE)
    return tableOf(company, KVS_BASICTYPE_PROP).flatMap(valuesOf)
  const kinds = partnerKinds[basictype]
  return tableOf(company, basictype).filter(
    ({ clienttype }) => !kinds || kinds.includes(Number(clienttype)),
  )
}

/** A record of the company's own. */
export function recordOf(company: Company, basictype: number, id: unknown): Basic {
  const record = recordsOf(company, basictype).find((entry) => entry.id === Number(id))
  if (!record || record.deleted) throw new Refusal('记录不存在！')
  return record
}
