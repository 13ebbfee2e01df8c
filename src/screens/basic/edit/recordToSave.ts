import { copy, S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { addedEntries, hasSameContent } from '@/core/compareRecords'
import type { RecordToSave } from '@/framework'
import { askSource, saveBasic, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { EditState } from './kind'
import { createDataToSave, fillForm, type DataToSave } from './dataToSave'

/** The server fills in these fields if they are sent empty. This also applies to each entry of a list, e.g. a contact. */
const filledByServer = ['id', 'basicid', 'code', 'pinyin']

/**
 * Clears two fields that do not matter when records are compared: the id, which a new record does not have yet, and
 * `indexs`, the contact that the user has opened last.
 */
const contentToCompare = (content: DataToSave) => ({ ...content, basicid: 0, indexs: 0 })

/** Whether the record on the server has the same content as the one that was sent. */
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
 * Older records that have the same name as the new one, for each name that the user has typed. If a save gets no
 * response, the new record is looked up by its name. Then an older record must not be mistaken for it.
 */
export type Namesakes = Map<string, ReturnType<typeof findNamesakes>>

/** Tells `SavedThing` how to save the edited record, and how to find a new record after a save without a response. */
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
    const isFound = created && created !== 'unsure'
    if (!isFound) return created
    return () => editCreatedRecord(editing, created, sent)
  },
  send: saveBasic,
})

/**
 * Called if a save got no response, but the new record was found on the server. From now on, the editor changes this
 * record instead of creating another one. It shows the code and pinyin that the server has generated, unless the user
 * has typed something there.
 */
function editCreatedRecord(editing: EditState, created: DataToSave, sent: DataToSave) {
  const { basic } = editing
  editing.basicid = created.basicid
  for (const field of ['code', 'pinyin'] as const) {
    const wasSentEmpty = !sent[field]
    const isStillEmpty = !basic[field]
    if (wasSentEmpty && isStillEmpty) {
      basic[field] = created[field]
      sent[field] = created[field]
    }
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
 * Looks for the new record after a save without a response. Returns its content, or undefined if it was not saved. If
 * neither is certain, returns 'unsure'. `namesakesBefore` are the records that had the same name before the save.
 */
export async function findCreatedRecord(
  editing: EditState,
  sent: DataToSave,
  namesakesBefore?: Basic[],
) {
  const { records, isComplete } = await findRecordsByName(sent)
  const addedRecords = addedEntries(namesakesBefore, records)
  // If the user has changed the code after the first attempt, this attempt may be meant to create a second record with
  // the same name.
  const hasSameCode = (editing.basic.code || '') === (sent.code || '')
  for (const record of records) {
    const stored = await loadStoredRecord(editing, record.id)
    if (!matchesSent(stored, sent)) continue
    const isNew = !!namesakesBefore && addedRecords.includes(record)
    return isNew && hasSameCode ? stored : 'unsure'
  }
  // No record has the sent content. But if a record was added after the save, it may be ours, changed by another user.
  const isCertainlyMissing = !addedRecords.length && isComplete
  return isCertainlyMissing ? undefined : 'unsure'
}

/** Whether a record is deleted. The server may still return a deleted record, marked as `deleted`. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
