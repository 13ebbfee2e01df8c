/*
 * Takes records of many types along the path of the editor: `fillForm` puts a loaded record into
 * the state, `findFault` checks it, and `createDataToSave` builds the data for the server. The
 * kind found for the type number does the special work on the way, so the kinds are tested here
 * too. States are built with `edit`, and the data to send is compared after a round trip through
 * JSON.
 */
import { expect, test } from 'vitest'
import type { Basic } from '@/server/contract'
import type { RecordField } from './fields'
import type { EditState } from './kind'
import { recordKindOf } from './kinds'
import { findFault, createDataToSave, fillForm } from './dataToSave'

const edit = (basictype: number, basic: object, more: Partial<EditState> = {}): EditState => {
  // `fillForm` replaces `basic` and resets `contact` and `contactOpen`, so setting these through
  // `more` has no effect. Members such as `basicid` and `accounttype` survive, and `plug` does
  // because the next line hands it on.
  const editing = { basictype, contact: 0, contactOpen: false, basic: {}, plug: {}, ...more }
  // The copy is shallow: values set on the record itself do not reach the caller's object, but
  // nested lists such as `props` are still shared with it.
  fillForm(editing, { basic: { ...basic }, plug: editing.plug })
  return editing
}

/** The data that reaches the server. JSON drops undefined fields. */
const sent = (editing: EditState) => JSON.parse(JSON.stringify(createDataToSave(editing)))

// `members` are sent back to the server. `answered` are fields that the server sends but does not expect back.
test.each([
  ['a brand: only the name', 2005, {}, {}],
  ['a customer grade: the discount as typed', 2002, { discount: '90' }, {}],
  ['a category: the id of its parent category', 1001, { parent_id: 7 }, { path: '7,9' }],
  [
    'a property: its values with all their fields',
    2007,
    {
      props: [{ id: 3, name: '红', code: 'R', x: 1 }, { name: '蓝' }],
    },
    {},
  ],
  [
    'a customer: names as well as ids',
    1002,
    {
      code: 'K1',
      orderno: '5',
      pinyin: 'fl',
      memo: 'm',
      accountname: 'a',
      idcard: '35',
      client_kind_id: 1,
      client_kind_name: '金牌',
      service_id: 2,
      service_name: '城东',
      person_id: 3,
      person_name: '陈',
      area_id: 4,
      area_name: '鼓楼',
      parent_id: 5,
      balance: 2,
      linker: [{ linkman: '林', tel: '1' }],
    },
    { assign_name: '零售', isstop: 0 },
  ],
  ['an express company', 2010, { linkman: '林', tel: '1', address: 'x' }, {}],
  [
    'a shop: ids without names',
    2019,
    { person_id: 3, area_id: 4, qq: '1', county: '鼓楼' },
    {
      person_name: '陈',
      area_name: '鼓楼',
    },
  ],
  [
    'a store: its checkbox as text',
    306,
    { service_name: 's', store_id: 2, ismain: '1' },
    { stores: 'A' },
  ],
  [
    'a storage position: with the name of its store',
    307,
    { stock_id: 1, stock_name: '主仓库', store_id: 2 },
    {},
  ],
  [
    'an employee: a missing date stays 0',
    305,
    {
      workstart: 1588262400,
      workend: 0,
      birthday: 0,
      sex: 1,
      saleper: '3',
      branch_id: 2,
    },
    { branch_name: '销售部' },
  ],
  ['a department: only the common fields', 302, {}, { updateflag: 8 }],
])('%s', (_, basictype, members, answered) => {
  const editing = edit(basictype, { name: 'N', ...members, ...answered }, { basicid: 12 })
  // The expected object leaves out `answered`, so the test fails if one of those members is sent
  // back.
  expect(sent(editing)).toEqual({ basictype, basicid: 12, name: 'N', ...members })
})

test('a supplier is sent with the index of the last opened contact, an account with its type', () => {
  // The index is set after `edit`, because `fillForm` would reset it to 0. The record has no
  // contacts, yet an empty `linker` list is expected in the data.
  const provider = { ...edit(1003, { name: 'P' }), contact: 2 }
  expect(sent(provider)).toEqual({ basictype: 1003, name: 'P', linker: [], indexs: 2 })
  const account = edit(309, { name: '工资', holder: 'h' }, { accounttype: 102 })
  expect(sent(account)).toEqual({ basictype: 309, name: '工资', holder: 'h', accounttype: 102 })
})

// `findFault` stops at the first empty required field and looks at the name before the fields of
// the kind. The store counts as filled as soon as `stock_name` is set, even without a `stock_id`.
test.each([
  ['every type needs a name', 2021, { name: '' }, '名称不能为空'],
  ['a storage position: the missing name is reported first', 307, {}, '名称不能为空'],
  ['a storage position needs a store', 307, { name: 'A01' }, '仓库不能为空'],
  ['a complete storage position', 307, { name: 'A01', stock_name: '主仓库' }, undefined],
  ['the discount of a grade is not checked', 2002, { name: '金牌', discount: 'x' }, undefined],
])('%s', (_, basictype, basic, message) => {
  expect(findFault(edit(basictype, basic))?.message).toBe(message)
})

test('a category shows the name of its parent, and cannot be placed below itself', () => {
  const plug = { assign: [{ id: 7, name: '饮料' }] }
  // The name is looked up in `plug.assign` by id, where the text '7' must match the number 7. An
  // id that is not in the list, 0 and a missing id all give an empty name.
  const above = (parent_id?: unknown) => edit(1001, { parent_id }, { plug }).basic.parent_name
  expect([above(7), above('7'), above(8), above(0), above()]).toEqual(['饮料', '饮料', '', '', ''])

  const field = recordKindOf(1001).cards[0].fields?.find(
    ({ key }) => key === 'parent_id',
  ) as RecordField
  const refused = (path: string, basicid?: number) =>
    field.getRefusal?.({ path } as unknown as Basic, edit(1001, {}, { basicid })) || false
  // Category 12 is refused as the parent of itself (path '7,12') and so is its descendant 13 (path
  // '12,13'), since either would close a circle.
  expect([refused('7,12', 12), refused('12,13', 12)]).toEqual(Array(2).fill('父类不能是本身'))
  // Ids in the path must be compared whole: '7,112' contains the digits 12 but not the id 12. A
  // new category has no id yet, so nothing is refused.
  expect([refused('7,112', 12), refused('7,12')]).toEqual([false, false])
})

test('a store that never had the checkbox is sent without it', () => {
  expect(sent(edit(306, { name: 'S' }))).toEqual({ basictype: 306, name: 'S' })
  // A loaded 0 becomes the text '0', the same form that a tap on the checkbox stores, whereas a
  // missing value stays missing.
  expect(edit(306, { ismain: 0 }).basic.ismain).toBe('0')
})
