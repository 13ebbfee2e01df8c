import { copy, S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { addedEntries, matches } from '@/core/compareRecords'
import type { RecordToSave } from '@/framework'
import { askSource, saveBasic, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { EditState } from './kind'
import { packBasic, setRecord, type PackedBasic } from './packBasic'

/** What the server fills in where nothing was typed, in the rows of a record too. */
const filledByServer = ['id', 'basicid', 'code', 'pinyin']

/** Whether a record says all that was sent. Which of its contacts was open is no part of it. */
const matchesSent = (stored: PackedBasic, sent: PackedBasic) =>
  matches({ ...stored, basicid: 0, indexs: 0 }, { ...sent, basicid: 0, indexs: 0 }, filledByServer)

/** A record as the server has it now, packed as the one that is edited. */
async function readStored(editing: EditState, basicid = editing.basicid): Promise<PackedBasic> {
  const { basictype, subtype } = editing
  const stored = { ...editing, basicid }
  setRecord(stored, await askSource('basicEdit', { basictype, subtype, basicid }))
  return packBasic(stored)
}

export const recordKey = ({ basictype, basicid }: EditState) =>
  basicid ? `record${basictype}_${basicid}` : ''

/** Who had a name before a new record was sent with it: a save without an answer has made none of them. */
export type Namesakes = Map<string, ReturnType<typeof findNamesakes>>

/** The edited record, to be saved. */
export const recordToSave = (
  editing: EditState,
  namesakes?: Namesakes,
): RecordToSave<PackedBasic> => ({
  name: '信息',
  key: () => recordKey(editing),
  content: () => copy(packBasic(editing)),
  read: () => readStored(editing),
  matches: matchesSent,
  async findCreated(sent) {
    const created = await findCreatedRecord(editing, sent, await namesakes?.get(sent.name))
    return created && created !== 'unsure'
      ? () => continueWithCreated(editing, created, sent)
      : created
  },
  send: saveBasic,
})

/** Edits the new record that was found. What it was given there it does not lose with the next change. */
function continueWithCreated(editing: EditState, created: PackedBasic, sent: PackedBasic) {
  const { basic } = editing
  editing.basicid = created.basicid
  for (const field of ['code', 'pinyin'] as const)
    if (!sent[field] && !basic[field]) basic[field] = sent[field] = created[field]
}

const MAX_NAMESAKES = 100

/** The records of a name, the newest first, and whether these are all. */
async function findByName({
  basictype,
  subtype,
  name,
}: Pick<PackedBasic, 'basictype' | 'subtype' | 'name'>) {
  const param = {
    basictype,
    subtype,
    searchstr: name,
    select: true,
    pageid: 0,
    pagesize: MAX_NAMESAKES,
  }
  const { detail = [], foot } = (await askSource('basicList', param)).list
  const records = detail.filter((record) => record.name === name).sort((a, b) => b.id - a.id)
  return { records, isAll: !(foot?.totalpage > 1) }
}

/** Who has the name of a new record already; nothing where that was not answered. */
export const findNamesakes = ({ basictype, subtype, basic }: EditState) =>
  findByName({ basictype, subtype, name: S2S(basic.name) }).then(
    ({ records }) => records,
    () => undefined,
  )

/**
 * The new record that a save without an answer has made. It is surely the same where it says just what was sent and is
 * none of the namesakes that were there before.
 */
export async function findCreatedRecord(
  editing: EditState,
  sent: PackedBasic,
  namesakesBefore?: Basic[],
) {
  const { records, isAll } = await findByName(sent)
  const added = addedEntries(namesakesBefore, records)
  // A number that was typed since may belong to another.
  const isSure = namesakesBefore && (editing.basic.code || '') === (sent.code || '')
  for (const record of records) {
    const stored = await readStored(editing, record.id)
    if (matchesSent(stored, sent)) return isSure && added.includes(record) ? stored : 'unsure'
  }
  return added.length || !isAll ? 'unsure' : undefined
}

/** Whether a record is gone; one that was deleted may still be told by its id. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
