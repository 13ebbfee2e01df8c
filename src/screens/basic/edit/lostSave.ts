import { S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { newSince, says } from '@/core/says'
import { askSource, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { Editing } from './kind'
import { packBasic, takeRecord } from './packet'

type Packet = ReturnType<typeof packBasic> & { code?: unknown }

/** What the server fills in where nothing was typed, in the rows of a record too. */
const filled = ['id', 'basicid', 'code', 'pinyin']

/** A record as the server has it now, packed as the one that is edited. */
async function packStored(editing: Editing, basicid?: number) {
  const { basictype, subtype } = editing
  const there = { ...editing, basicid }
  takeRecord(there, await askSource('basicEdit', { basictype, subtype, basicid }))
  return packBasic(there)
}

/** Whether somebody has changed a record since it said what was `opened` here. */
export async function isChangedElsewhere(editing: Editing, opened: string) {
  return JSON.stringify(await packStored(editing, editing.basicid)) !== opened
}

const MANY = 100

/** The records of a name, the newest first, and whether these are all. */
async function findNamed({
  basictype,
  subtype,
  name,
}: Pick<Packet, 'basictype' | 'subtype' | 'name'>) {
  const asked = { basictype, subtype, searchstr: name, select: true, pageid: 0, pagesize: MANY }
  const { list } = await askSource('basicList', asked)
  const records = list.detail.filter((record) => record.name === name).sort((a, b) => b.id - a.id)
  return { records, isAll: list.foot.totalpage <= 1 }
}

/** Who has the name of a new record already; nothing where that was not answered. */
export const findNamesakes = ({ basictype, subtype, basic }: Editing) =>
  findNamed({ basictype, subtype, name: S2S(basic.name) }).then(
    ({ records }) => records,
    () => undefined,
  )

/**
 * The record that a save without an answer has made or changed. A new one is surely the same where it says just what
 * was sent and is none of the namesakes that were there before.
 */
export async function findSaved(
  editing: Editing,
  sent: Packet,
  before?: Basic[],
): Promise<number | 'unsure' | undefined> {
  const saysAll = async (basicid: number) => {
    const stored = await packStored(editing, basicid)
    // Which of its contacts was open is no part of a record.
    return says({ ...stored, indexs: 0 }, { ...sent, basicid, indexs: 0 }, filled)
  }
  // One that was there before is simply saved again.
  if (editing.basicid) return (await saysAll(editing.basicid)) ? editing.basicid : undefined

  const { records, isAll } = await findNamed(sent)
  const added = newSince(before, records)
  // A number that was typed since may belong to another.
  const isSure = before && (editing.basic.code || '') === (sent.code || '')
  for (const record of records)
    if (await saysAll(record.id)) return isSure && added.includes(record) ? record.id : 'unsure'
  return added.length || !isAll ? 'unsure' : undefined
}

/** Whether a record is gone; one that was deleted may still be told by its id. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
