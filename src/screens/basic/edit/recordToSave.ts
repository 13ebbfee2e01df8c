import { copy, S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { addedEntries, matches } from '@/core/compareRecords'
import type { RecordToSave } from '@/framework'
import { askSource, saveBasic, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { EditState } from './kind'
import { packBasic, setRecord, type PackedBasic } from './packBasic'

/** If one of these fields is sent empty, the server fills it in, also in the entries of a record's lists. */
const filledByServer = ['id', 'basicid', 'code', 'pinyin']

/** Clears what may differ although the contents are the same: the id, and the index of the last opened contact. */
const withoutIgnoredFields = (content: PackedBasic) => ({ ...content, basicid: 0, indexs: 0 })

/** Whether the record on the server has the same content as the one that was sent. */
const matchesSent = (stored: PackedBasic, sent: PackedBasic) =>
  matches(withoutIgnoredFields(stored), withoutIgnoredFields(sent), filledByServer)

/** Loads a record and converts it to the format for saving, so that it can be compared with what was sent. */
async function loadStoredRecord(
  editing: EditState,
  basicid = editing.basicid,
): Promise<PackedBasic> {
  const { basictype, subtype } = editing
  const stored = { ...editing, basicid }
  setRecord(stored, await askSource('basicEdit', { basictype, subtype, basicid }))
  return packBasic(stored)
}

export const recordKey = ({ basictype, basicid }: EditState) =>
  basicid ? `record${basictype}_${basicid}` : ''

/**
 * For each name that the user has given to the new record: the records that had this name before the save. If the save
 * gets no response, the new record is looked up by its name. These older records are then left out.
 */
export type Namesakes = Map<string, ReturnType<typeof findNamesakes>>

/** Tells `SavedThing` how to save the edited record, and how to find a new record after a save without a response. */
export const recordToSave = (
  editing: EditState,
  namesakes?: Namesakes,
): RecordToSave<PackedBasic> => ({
  name: '信息',
  key: () => recordKey(editing),
  content: () => copy(packBasic(editing)),
  read: () => loadStoredRecord(editing),
  matches: matchesSent,
  async findCreated(sent) {
    const created = await findCreatedRecord(editing, sent, await namesakes?.get(sent.name))
    if (!created || created === 'unsure') return created
    return () => continueWithCreated(editing, created, sent)
  },
  send: saveBasic,
})

/**
 * Called when a new record was found on the server. From now on, the editor changes this record instead of creating
 * another one. The code and pinyin that the server has generated are taken over, unless the user has typed their own.
 */
function continueWithCreated(editing: EditState, created: PackedBasic, sent: PackedBasic) {
  const { basic } = editing
  editing.basicid = created.basicid
  for (const field of ['code', 'pinyin'] as const) {
    const isGenerated = !sent[field] && !basic[field]
    if (!isGenerated) continue
    basic[field] = created[field]
    sent[field] = created[field]
  }
}

const MAX_NAMESAKES = 100

/**
 * Finds the records with exactly this name, newest first. `isComplete` is false if the server has found more than
 * `MAX_NAMESAKES` records. Then some may be missing.
 */
async function findRecordsByName({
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
  const hasMorePages = foot?.totalpage > 1
  return { records, isComplete: !hasMorePages }
}

/** Finds the records that have the same name as the edited one. Returns undefined if the request fails. */
export const findNamesakes = ({ basictype, subtype, basic }: EditState) =>
  findRecordsByName({ basictype, subtype, name: S2S(basic.name) }).then(
    ({ records }) => records,
    () => undefined,
  )

/**
 * Looks for the new record after a save without a response. Returns its content, undefined if it was not saved, or
 * 'unsure'. `namesakesBefore` are the records that had the same name before the save.
 */
export async function findCreatedRecord(
  editing: EditState,
  sent: PackedBasic,
  namesakesBefore?: Basic[],
) {
  const { records, isComplete } = await findRecordsByName(sent)
  const addedRecords = addedEntries(namesakesBefore, records)
  // With another code, the user may now want to create a second record with the same name.
  const hasSameCode = (editing.basic.code || '') === (sent.code || '')
  for (const record of records) {
    const stored = await loadStoredRecord(editing, record.id)
    if (!matchesSent(stored, sent)) continue
    const isNew = !!namesakesBefore && addedRecords.includes(record)
    return isNew && hasSameCode ? stored : 'unsure'
  }
  // An added record with another content may be the new one if another user has changed it since.
  const isCertainlyMissing = !addedRecords.length && isComplete
  return isCertainlyMissing ? undefined : 'unsure'
}

/** Whether a record is deleted. The server may still return a deleted record, marked as `deleted`. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
