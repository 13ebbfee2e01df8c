import { formatWare } from '@/trade'
import { command, recordMethod, requireRecord } from './methodBuilders'

const requestCheckEdit = recordMethod('getCheckEdit')

/** Loads a stock check and converts its goods to the format that pages use. With `billid` 0, returns a new check. */
export async function getCheckEdit(param: Parameters<typeof requestCheckEdit>[0]) {
  const result = await requestCheckEdit(param)
  const check = requireRecord(param.billid, result?.bill)
  for (const row of check.detail ?? []) row.ware = formatWare(row.ware ?? {})
  return result
}

export const kvsaSaveCheck = command.record('kvsaSaveCheck')
export const kvsaOverCheck = command.record('kvsaOverCheck')
