import { SEARCH_BY_CODE, SEARCH_BY_NAME } from '@/core/constants'
import { searchBasic } from '@/server'

interface Sent {
  basictype: number
  name: string
  code?: unknown
}

/** Whether a new record has reached the server although its answer was lost. */
export async function isSaved({ basictype, name, code }: Sent): Promise<boolean> {
  const { basic } = code
    ? await searchBasic(basictype, SEARCH_BY_CODE, String(code))
    : await searchBasic(basictype, SEARCH_BY_NAME, name)
  return basic?.name === name
}
