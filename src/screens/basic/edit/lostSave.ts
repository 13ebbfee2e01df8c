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

/** The records that have a name already, as far as that can be told. */
export async function findNamesakes({ basictype, subtype, name }: Packet) {
  const asked = { basictype, subtype, searchstr: name, select: true, pageid: 0, pagesize: MANY }
  const { list } = await askSource('basicList', asked)
  const records = list.detail.filter((record) => record.name === name)
  return { records, isAll: list.foot.totalpage <= 1 }
}

/**
 * The record that a save without an answer has made or changed. Of all that have got its name since `before` only the
 * one that says just what was sent is surely the same.
 */
export async function findSaved(
  editing: Editing,
  sent: Packet,
  before: Basic[] = [],
): Promise<number | 'unsure' | undefined> {
  const saysAll = async (basicid: number) => {
    const stored = await packStored(editing, basicid)
    // Which of its contacts was open is no part of a record.
    return says({ ...stored, indexs: 0 }, { ...sent, basicid, indexs: 0 }, filled)
  }
  // One that was there before is simply saved again.
  if (editing.basicid) return (await saysAll(editing.basicid)) ? editing.basicid : undefined

  const { records, isAll } = await findNamesakes(sent)
  const added = newSince(before, records)
  for (const { id } of added.sort((a, b) => b.id - a.id))
    // A number that was typed since may belong to another.
    if (await saysAll(id)) return (editing.basic.code || '') === (sent.code || '') ? id : 'unsure'
  return added.length || !isAll ? 'unsure' : undefined
}

/** Whether a record is gone; one that was deleted may still be told by its id. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
