import { formatWare } from '@/trade'
import { command, record } from './catalogue'

const askCheckEdit = record('getCheckEdit')

/** A stock check to go on with, its goods ready for the screen; `billid` 0 gives a new one. */
export async function getCheckEdit(param: Parameters<typeof askCheckEdit>[0]) {
  const result = await askCheckEdit(param)
  for (const { ware } of result?.bill?.detail ?? []) formatWare(ware)
  return result
}

export const kvsaSaveCheck = command.record('kvsaSaveCheck')
export const kvsaOverCheck = command.record('kvsaOverCheck')
