import { copy, S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { newSince, says } from '@/core/says'
import type { Thing } from '@/framework'
import { askSource, saveBasic, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { Editing } from './kind'
import { packBasic, takeRecord, type Packet } from './packet'

/** What the server fills in where nothing was typed, in the rows of a record too. */
const filled = ['id', 'basicid', 'code', 'pinyin']

/** Whether a record says all that was sent. Which of its contacts was open is no part of it. */
const saysAll = (there: Packet, sent: Packet) =>
  says({ ...there, basicid: 0, indexs: 0 }, { ...sent, basicid: 0, indexs: 0 }, filled)

/** A record as the server has it now, packed as the one that is edited. */
async function readStored(editing: Editing, basicid = editing.basicid): Promise<Packet> {
  const { basictype, subtype } = editing
  const there = { ...editing, basicid }
  takeRecord(there, await askSource('basicEdit', { basictype, subtype, basicid }))
  return packBasic(there)
}

export const keyOf = ({ basictype, basicid }: Editing) =>
  basicid ? `record${basictype}_${basicid}` : ''

/** Who had a name before a new record was sent with it: a save without an answer has made none of them. */
export type Namesakes = Map<string, ReturnType<typeof findNamesakes>>

/** The edited record, to be saved. */
export const recordThing = (editing: Editing, namesakes?: Namesakes): Thing<Packet> => ({
  name: '信息',
  key: () => keyOf(editing),
  content: () => copy(packBasic(editing)),
  read: () => readStored(editing),
  says: saysAll,
  async find(sent) {
    const there = await findSaved(editing, sent, await namesakes?.get(sent.name))
    return there && there !== 'unsure' ? () => goOnWith(editing, there, sent) : there
  },
  send: saveBasic,
})

/** Edits the new record that was found. What it was given there it does not lose with the next change. */
function goOnWith(editing: Editing, there: Packet, sent: Packet) {
  const { basic } = editing
  editing.basicid = there.basicid
  for (const field of ['code', 'pinyin'] as const)
    if (!sent[field] && !basic[field]) basic[field] = sent[field] = there[field]
}

const MANY = 100

/** The records of a name, the newest first, and whether these are all. */
async function findNamed({
  basictype,
  subtype,
  name,
}: Pick<Packet, 'basictype' | 'subtype' | 'name'>) {
  const asked = { basictype, subtype, searchstr: name, select: true, pageid: 0, pagesize: MANY }
  const { detail = [], foot } = (await askSource('basicList', asked)).list
  const records = detail.filter((record) => record.name === name).sort((a, b) => b.id - a.id)
  return { records, isAll: !(foot?.totalpage > 1) }
}

/** Who has the name of a new record already; nothing where that was not answered. */
export const findNamesakes = ({ basictype, subtype, basic }: Editing) =>
  findNamed({ basictype, subtype, name: S2S(basic.name) }).then(
    ({ records }) => records,
    () => undefined,
  )

/**
 * The new record that a save without an answer has made. It is surely the same where it says just what was sent and is
 * none of the namesakes that were there before.
 */
export async function findSaved(editing: Editing, sent: Packet, before?: Basic[]) {
  const { records, isAll } = await findNamed(sent)
  const added = newSince(before, records)
  // A number that was typed since may belong to another.
  const isSure = before && (editing.basic.code || '') === (sent.code || '')
  for (const record of records) {
    const there = await readStored(editing, record.id)
    if (saysAll(there, sent)) return isSure && added.includes(record) ? there : 'unsure'
  }
  return added.length || !isAll ? 'unsure' : undefined
}

/** Whether a record is gone; one that was deleted may still be told by its id. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
