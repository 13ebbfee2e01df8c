/*
 * Tests how a record is recognised on the server after a save that got no answer, and how a change
 * made elsewhere is noticed. The server is mocked: a search supplies the candidate and
 * `getPageData` its full content, which is then compared with the packed form of the edited
 * record.
 */
import { expect, test, vi } from 'vitest'
import { getPageData, searchBasic } from '@/server'
import type { Editing } from './kind'
import { findRecord, isChangedElsewhere } from './lostSave'
import { packBasic } from './packet'

vi.mock('@/server')

const area = 301
/**
 * Has no `basicid`, so it stands for a new record unless a test adds one.
 */
const editing = { basictype: area, contact: 0, contactOpen: false, plug: {} }

// In the first row `orderno` is 7 on the server but "7" in the form, and the server has filled in
// the empty code; both must still count as equal.
test.each([
  ['all that was sent', { name: '长乐区', memo: '新', orderno: 7, code: 'DQ9' }, 9],
  ['something else', { name: '长乐区', memo: '旧', orderno: 7 }, 'unsure'],
  ['another name', { name: '长乐' }, undefined],
])('the record found after a lost save says %s', async (_, basic, found) => {
  vi.mocked(searchBasic).mockResolvedValue({ basic: { id: 9, ...basic } })
  const asked = { servermethod: 'basicEdit', data: { basic: { id: 9, ...basic } } }
  vi.mocked(getPageData).mockResolvedValue({ components: { asked } })
  const typed = { name: '长乐区', memo: '新', orderno: '7', code: '' }
  const edited = { ...editing, basic: typed } as Editing
  expect(await findRecord(edited, packBasic(edited))).toBe(found)
})

// A new `updateflag`, 8 instead of 7, is no change, because `packBasic` leaves that member out. A
// different memo is one.
test.each([
  ['as it was', { memo: '旧', updateflag: 8 }, false],
  ['with another note', { memo: '新' }, true],
])('a record that was opened is there %s', async (_, change, changed) => {
  const basic = { id: 9, name: '长乐区', memo: '旧', updateflag: 7 }
  const asked = { servermethod: 'basicEdit', data: { basic: { ...basic, ...change } } }
  vi.mocked(getPageData).mockResolvedValue({ components: { asked } })
  const edited = { ...editing, basicid: 9, basic } as Editing
  expect(await isChangedElsewhere(edited, JSON.stringify(packBasic(edited)))).toBe(changed)
})
