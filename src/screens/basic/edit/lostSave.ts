import { isOA } from '@/core/comDriver'
import { SEARCH_BY_CODE, SEARCH_BY_ID, SEARCH_BY_NAME } from '@/core/constants'
import { getPageData, searchBasic } from '@/server'
import type { BasicEditData } from '@/server/contract'
import type { Editing } from './kind'
import { packBasic, takeRecord } from './packet'

type Packet = ReturnType<typeof packBasic> & { code?: unknown }

const isEmpty = (value: unknown) => !value || value === '0'

/** Whether a record says all that was sent; what was left empty the server may have filled. */
export function says(found: unknown, sent: unknown): boolean {
  if (!isOA(sent))
    return isEmpty(sent) || String(sent) === String(found) || Number(sent) === Number(found)
  const members = isOA(found) ? (found as Record<string, unknown>) : {}
  return Object.entries(sent as object).every(([key, value]) => says(members[key], value))
}

/** A record as the server has it now, packed as the one that is edited. */
async function packStored(editing: Editing, basicid?: number) {
  const { basictype, subtype } = editing
  const asked = { servermethod: 'basicEdit', basictype, subtype, basicid }
  const { components } = await getPageData({ pageid: 0, components: { asked } })
  const data = components.asked?.data as BasicEditData | undefined
  if (!data) return undefined
  const there = { ...editing, basicid }
  takeRecord(there, data)
  return packBasic(there)
}

/** Whether somebody has changed a record since it said what was `opened` here. */
export async function isChangedElsewhere(editing: Editing, opened: string) {
  const there = await packStored(editing, editing.basicid)
  return !!there && JSON.stringify(there) !== opened
}

/** The new record that a save without an answer has made; 'unsure' where the one of its name says something else. */
export async function findRecord(
  editing: Editing,
  sent: Packet,
): Promise<number | 'unsure' | undefined> {
  const { basictype, name, code } = sent
  const { basic: found } = code
    ? await searchBasic(basictype, SEARCH_BY_CODE, String(code))
    : await searchBasic(basictype, SEARCH_BY_NAME, name)
  if (found?.name !== name) return undefined

  const basicid = found.id
  return says(await packStored(editing, basicid), { ...sent, basicid }) ? basicid : 'unsure'
}

/** Whether a record is gone; one that was deleted may still be told by its id. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
