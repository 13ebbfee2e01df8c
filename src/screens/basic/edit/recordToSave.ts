import { copy, S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { addedEntries, hasSameContent } from '@/core/compareRecords'
import type { RecordToSave } from '@/framework'
import { askSource, saveBasic, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { EditState } from './kind'
import { createDataToSave, fillForm, type DataToSave } from './dataToSave'

/** The server fills in these fields if they are sent empty, also in list entries such as contacts. */
const filledByServer = ['id', 'basicid', 'code', 'pinyin']

/**
 * Clears fields that do not matter when records are compared: the id, which new records lack, and `indexs`, the index
 * of the contact opened last.
 */
const contentToCompare = (content: DataToSave) => ({ ...content, basicid: 0, indexs: 0 })

const matchesSent = (stored: DataToSave, sent: DataToSave) =>
  hasSameContent(contentToCompare(stored), contentToCompare(sent), filledByServer)

/** Loads a record and converts it to the format for saving, so that it can be compared with what was sent. */
async function loadStoredRecord(
  editing: EditState,
  basicid = editing.basicid,
): Promise<DataToSave> {
  const { basictype, subtype } = editing
  const stored = { ...editing, basicid }
  fillForm(stored, await askSource('basicEdit', { basictype, subtype, basicid }))
  return createDataToSave(stored)
}

export const recordKey = ({ basictype, basicid }: EditState) =>
  basicid ? `record${basictype}_${basicid}` : ''

/**
 * For each name typed for a new record: the records that already had this name. `findCreatedRecord` must not mistake
 * them for the new record.
 */
export type Namesakes = Map<string, ReturnType<typeof findNamesakes>>

/**
 * Returns the functions with which `SavedThing` reads, compares and saves the edited record. `SavedThing` makes sure
 * that a lost response does not lead to a second record.
 */
export const recordToSave = (
  editing: EditState,
  namesakes?: Namesakes,
): RecordToSave<DataToSave> => ({
  name: '信息',
  key: () => recordKey(editing),
  content: () => copy(createDataToSave(editing)),
  read: () => loadStoredRecord(editing),
  matches: matchesSent,
  async findCreated(sent) {
    const namesakesBefore = await namesakes?.get(sent.name)
    const created = await findCreatedRecord(editing, sent, namesakesBefore)
    if (!created || created === 'unsure') return created
    return () => adoptCreatedRecord(editing, created, sent)
  },
  send: saveBasic,
})

/**
 * Makes the editor change the new record instead of creating another one. Called if a save got no response, but the new
 * record was found on the server. Code and pinyin are taken over if the server has generated them.
 */
function adoptCreatedRecord(editing: EditState, created: DataToSave, sent: DataToSave) {
  const { basic } = editing
  editing.basicid = created.basicid
  for (const field of ['code', 'pinyin'] as const) {
    const wasLeftToServer = !sent[field] && !basic[field]
    if (!wasLeftToServer) continue
    basic[field] = created[field]
    // Without this line, the record would seem to have been edited since the save.
    sent[field] = created[field]
  }
}

const MAX_NAMESAKES = 100

/**
 * Finds the records with exactly this name, newest first. Only the first `MAX_NAMESAKES` search results are loaded. If
 * there are more, `isComplete` is false.
 */
async function findRecordsByName({
  basictype,
  subtype,
  name,
}: Pick<DataToSave, 'basictype' | 'subtype' | 'name'>) {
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
 * Looks for the new record after a save without a response. Returns its content, undefined if the record was certainly
 * not saved, or 'unsure'. `namesakesBefore` are the records that had the same name before the save.
 */
export async function findCreatedRecord(
  editing: EditState,
  sent: DataToSave,
  namesakesBefore?: Basic[],
) {
  const { records, isComplete } = await findRecordsByName(sent)
  const addedRecords = addedEntries(namesakesBefore, records)
  // If the user has changed the code since the save, they may now be creating a second record.
  const hasSameCode = (editing.basic.code || '') === (sent.code || '')
  for (const record of records) {
    const stored = await loadStoredRecord(editing, record.id)
    if (!matchesSent(stored, sent)) continue
    const isNew = !!namesakesBefore && addedRecords.includes(record)
    return isNew && hasSameCode ? stored : 'unsure'
  }
  // No record matches, but the new one may exist: changed by another user, or not among the loaded results.
  const isCertainlyMissing = !addedRecords.length && isComplete
  return isCertainlyMissing ? undefined : 'unsure'
}

/** Whether a record is deleted. The server may still return a deleted record, marked as `deleted`. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
