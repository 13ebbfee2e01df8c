import { formatWare } from '@/trade'
import { command, recordMethod, requireRecord } from './methodBuilders'

const requestCheckEdit = recordMethod('getCheckEdit')

/** A stock check to go on with, its goods ready for the screen; `billid` 0 gives a new one. */
export async function getCheckEdit(param: Parameters<typeof requestCheckEdit>[0]) {
  const result = await requestCheckEdit(param)
  const { detail = [] } = requireRecord(param.billid, result?.bill)
  for (const row of detail) row.ware = formatWare(row.ware ?? {})
  return result
}

export const kvsaSaveCheck = command.record('kvsaSaveCheck')
export const kvsaOverCheck = command.record('kvsaOverCheck')
