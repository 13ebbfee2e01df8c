/*
 * Tests the search for a new record whose save got no response. A small fake server answers from
 * `records`: `basicList` returns all of them and `basicEdit` the one with the given id. Each test
 * fills `records`, packs what was sent and checks whether the search returns the record, 'unsure'
 * or undefined.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { askSource } from '@/server'
import type { EditState } from './kind'
import { packBasic } from './packBasic'
import { findCreatedRecord, recordToSave } from './recordToSave'

vi.mock('@/server')

/** What the server holds. */
let records: { id: number; name: string; [field: string]: unknown }[] = []
/**
 * The list is not filtered by name here, so the code under test has to drop other names itself.
 */
const answers: Record<string, (param: { basicid?: number }) => unknown> = {
  basicList: () => ({ list: { detail: records, foot: { totalpage: 1 } } }),
  basicEdit: ({ basicid }) => ({ basic: records.find(({ id }) => id === basicid) }),
}
// The mock reads `records` at the time of each call, so a test can still change them between two
// searches.
beforeEach(() => {
  vi.mocked(askSource).mockImplementation((async (source: string, param: object) =>
    answers[source](param)) as never)
})

/**
 * `basicid` 0 marks a record that has not been saved yet.
 */
const editing = (basic: object, basicid = 0) =>
  ({ basictype: 1002, basicid, contact: 0, contactOpen: false, plug: {}, basic }) as EditState

const typed = { name: '金桥便利店', memo: '新', linker: [{ linkman: '小林', tel: '139' }] }
/** The same as the server tells it. */
const made = { ...typed, code: 'KH9', pinyin: 'jqbld', linker: [{ id: 4, ...typed.linker[0] }] }

/**
 * Reduces a found record to its id and lets 'unsure' and undefined pass, so that one column of the
 * table can hold all three results.
 */
const idOf = (found: Awaited<ReturnType<typeof findCreatedRecord>>) =>
  typeof found === 'object' ? found.basicid : found

// `there` is what the server holds and `since` what was typed after sending. A note typed later
// does no harm, but a different code may mean a second record. A record with the right name and
// other content gives 'unsure'; only when no record has the name is the result undefined.
test.each<[what: string, there: object[], since: object, found: unknown]>([
  ['all that was sent', [made], {}, 9],
  ['the same twice: the newest', [made, made], {}, 10],
  ['all, and a note was typed since', [made], { memo: '老客户' }, 9],
  ['all, and a number was typed since', [made], { code: 'KH1' }, 'unsure'],
  ['more than was sent', [{ ...made, idcard: '3501' }], {}, 'unsure'],
  ['a contact more', [{ ...made, linker: [...made.linker, { linkman: '陈' }] }], {}, 'unsure'],
  ['another name', [{ ...made, name: '金桥便利店二店' }], {}, undefined],
])(
  'after a lost save of a new record there is one that says %s',
  async (_, there, since, found) => {
    // Ids count up from 9, so of two equal records the second gets 10 and is the newest.
    records = there.map((record, place) => ({ ...made, ...record, id: 9 + place }))
    const sent = packBasic(editing(typed))
    // The empty list means that nobody had the name before the save. Leaving it out would mean
    // that this is unknown, and a match would be 'unsure'.
    expect(idOf(await findCreatedRecord(editing({ ...typed, ...since }), sent, []))).toBe(found)
  },
)

test('a record that was there before is never the lost one', async () => {
  records = [{ ...made, id: 9 }]
  const sent = packBasic(editing(typed))
  // A copy is needed, because the later `push` would otherwise add the new record to `before` too.
  const before = [...records]
  // It may have been asked for too late to tell.
  expect(await findCreatedRecord(editing(typed), sent, before)).toBe('unsure')
  // Without a list of earlier namesakes, even a full match proves nothing.
  expect(await findCreatedRecord(editing(typed), sent)).toBe('unsure')
  records.push({ ...made, id: 10 })
  expect(idOf(await findCreatedRecord(editing(typed), sent, before))).toBe(10)
})

test('a new record that is found goes on with the number and the letters that it was given', async () => {
  records = [{ ...made, id: 9 }]
  const edited = editing({ ...typed, memo: '老客户' })
  // The key is the name that was sent; the empty list says that no record had it before.
  const namesakes = new Map([[typed.name, Promise.resolve([])]])
  const goOn = await recordToSave(edited, namesakes).findCreated(packBasic(editing(typed)))
  // `findCreated` changes nothing itself. Only the function it returns gives the editor the id,
  // code and pinyin of the found record, while the memo typed since must survive.
  if (typeof goOn === 'function') goOn()
  expect(packBasic(edited)).toMatchObject({
    basicid: 9,
    code: 'KH9',
    pinyin: 'jqbld',
    memo: '老客户',
  })
})
