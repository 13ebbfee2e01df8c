import type { Basic } from '@/server/contract'
import { createRecord } from '../records'
import type { Records } from '../world'

export type AddRecord = (basictype: number, name: string, fields?: object) => Basic

/** Returns a function that adds records to a company. Their ids count up from `id`. */
export const createAddRecord =
  (records: Records, id: number): AddRecord =>
  (basictype, name, fields = {}) => {
    const list = (records[basictype] ??= [])
    const record = Object.assign(createRecord(basictype, ++id, name, list.length), fields)
    list.push(record)
    return record
  }
