import { KVS_BASICTYPE_CLIENT } from '@/core/constants'
import { partnerKinds } from '@/core/partnerKinds'
import type { Basic } from '@/server/contract'
import { Refusal } from './refusal'
import type { Company } from './world'

/** The records of a type; partners of every kind lie together. */
export const tableOf = ({ records }: Company, basictype: number): Basic[] =>
  (records[partnerKinds[basictype] ? KVS_BASICTYPE_CLIENT : basictype] ??= [])

export function recordsOf(company: Company, basictype: number): Basic[] {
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
