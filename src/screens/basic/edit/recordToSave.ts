import { copy, S2S } from '@/core/comDriver'
import { SEARCH_BY_ID } from '@/core/constants'
import { addedEntries, hasSameContent } from '@/core/compareRecords'
import type { RecordToSave } from '@/framework'
import { askSource, saveBasic, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import type { EditState } from './kind'
import { packBasic, setRecord, type PackedBasic } from './packBasic'

/** The server fills in these fields if they are sent empty, also in lists of the record such as its contacts. */
const filledByServer = ['id', 'basicid', 'code', 'pinyin']

/**
 * Clears the fields that do not count in a comparison: the id, which a new record does not have yet, and `indexs`, the
 * contact that the user has opened last.
 */
const withoutIgnoredFields = (content: PackedBasic) => ({ ...content, basicid: 0, indexs: 0 })

/** Whether the record on the server has the same content as the one that was sent. */
const matchesSent = (stored: PackedBasic, sent: PackedBasic) =>
  hasSameContent(withoutIgnoredFields(stored), withoutIgnoredFields(sent), filledByServer)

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
 * Older records that have the same name as the new one, for each name that the user has typed. If a save gets no
 * response, the new record is looked up by its name. Then an older record must not be mistaken for it.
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
 * Called if a save got no response, but the new record was found on the server. From now on, the editor changes this
 * record instead of creating another one. It shows the code and pinyin that the server has generated, unless the user
 * has typed something there.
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
 * Finds the records with exactly this name, newest first. Only the first `MAX_NAMESAKES` search results are loaded. If
 * there are more, `isComplete` is false.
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
 * Looks for the new record after a save without a response. Returns its content, or undefined if it was not saved. If
 * neither is certain, returns 'unsure'. `namesakesBefore` are the records that had the same name before the save.
 */
export async function findCreatedRecord(
  editing: EditState,
  sent: PackedBasic,
  namesakesBefore?: Basic[],
) {
  const { records, isComplete } = await findRecordsByName(sent)
  const addedRecords = addedEntries(namesakesBefore, records)
  // If the user has typed another code since, this may be meant as a second record with the same name.
  const hasSameCode = (editing.basic.code || '') === (sent.code || '')
  for (const record of records) {
    const stored = await loadStoredRecord(editing, record.id)
    if (!matchesSent(stored, sent)) continue
    const isNew = !!namesakesBefore && addedRecords.includes(record)
    return isNew && hasSameCode ? stored : 'unsure'
  }
  // No record has the sent content. But a record that was added since may be ours, changed by another user.
  const isCertainlyMissing = !addedRecords.length && isComplete
  return isCertainlyMissing ? undefined : 'unsure'
}

/** Whether a record is deleted. The server may still return a deleted record, marked as `deleted`. */
export async function isDeleted(basictype: number, id: number) {
  const { basic } = await searchBasic(basictype, SEARCH_BY_ID, id)
  return !basic?.id || !!basic.deleted
}
