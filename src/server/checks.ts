import { formatWare } from '@/trade'
import { command, recordMethod, requireRecord } from './methodBuilders'

const requestCheckEdit = recordMethod('getCheckEdit')

/** Loads a stock check, with its goods in the format that pages use. `billid` 0 creates a new one. */
export async function getCheckEdit(param: Parameters<typeof requestCheckEdit>[0]) {
  const result = await requestCheckEdit(param)
  const { detail = [] } = requireRecord(param.billid, result?.bill)
  for (const row of detail) row.ware = formatWare(row.ware ?? {})
  return result
}

export const kvsaSaveCheck = command.record('kvsaSaveCheck')
export const kvsaOverCheck = command.record('kvsaOverCheck')
