/*
 * Follows a ware from the server's format into the form and back. `edit` loads a record into a
 * fresh form state through `fillForm`, and `sent` turns that state into the packet for the server.
 * Most expectations use `toMatchObject`, so a packet may hold further fields that a case does not
 * name. `findFault` is tried on states loaded in the same way.
 */
import { expect, test } from 'vitest'
import type { EditPlug } from '@/server/contract'
import type { EditState } from './kind'
import { findFault, createDataToSave, fillForm } from './dataToSave'

const plug: EditPlug = {
  minorder: 6,
  handorder: 2,
  prop: [
    { id: 1, name: '颜色', props: [11, 12, 13].map((id) => ({ id, name: `颜色${id}` })) },
    { id: 2, name: '尺码', props: [{ id: 21, name: '大' }] },
  ],
}

/**
 * Leaving out `basicid` makes the ware a new one. The record is cloned because several cases share
 * `inColours`, and filling the form must not change it for the next case.
 */
const edit = (basic: Record<string, unknown> = {}, basicid?: number): EditState => {
  const editing = { basictype: 308, basicid, contact: 0, contactOpen: false, basic: {}, plug: {} }
  fillForm(editing, { basic: structuredClone(basic), plug })
  return editing
}
/**
 * The JSON round trip drops fields that are `undefined`, so expectations see only what can be
 * transmitted.
 */
const sent = (editing: EditState) => JSON.parse(JSON.stringify(createDataToSave(editing)))

const unit = (unitno: number, unitname: string) => ({ unitno, unitname, unitrate: 6 })
/**
 * Covers three kinds of SKU: 8 is saved, -1 is new and is sent with id 0, and 9 has an empty key
 * and is not sent.
 */
const inColours = {
  name: '毛巾',
  useprop: 1,
  prop: [{ id: 1, detail: [{ id: 11 }, { id: 13 }] }],
  sku: [
    { id: 8, prop_value_id: '11', prop_value_name: '红', code: 'a', barcode: '77', orderno: 3 },
    { id: -1, prop_value_id: '13', prop_value_name: '白' },
    { id: 9, prop_value_id: '', prop_value_name: '' },
  ],
}

test('a new ware has the default order quantities of the company, and all checkboxes off', () => {
  expect(sent(edit())).toMatchObject({
    ...{ minorder: 6, handorder: 2, useprop: 0, uselifeactive: 0, limitorderunit: 0 },
    ...{ image: [], tag: [], unit: [], prop: [], sku: [], price: [] },
  })
  // With a `basicid` the company defaults 6 and 2 are not filled in, so missing quantities become
  // 0.
  expect(sent(edit({}, 5))).toMatchObject({ minorder: 0, handorder: 0 })
})

test.each([
  [
    'pictures as addresses, tags as ids',
    { image: [{ imagepath: 'a.png' }], tag: [{ id: 4, name: '新品' }] },
    { image: ['a.png'], tag: [4] },
  ],
  [
    'no second unit if the first one has no name',
    { unit: [unit(1, ''), unit(2, '箱')] },
    { unit: [] },
  ],
  [
    'properties with the selected values, and SKUs with a key',
    inColours,
    {
      prop: [{ prop_id: 1, prop_value_id: '11,13' }],
      sku: [
        { id: 8, code: 'a', barcode: '77', prop_value_id: '11' },
        { id: 0, code: '', barcode: '', prop_value_id: '13' },
      ],
    },
  ],
  [
    'no properties and SKUs after they were switched off',
    { ...inColours, useprop: 0 },
    { prop: [], sku: [] },
  ],
  [
    'quantities as numbers, barcodes and weight as typed',
    { minorder: '2.5', uselifeday: '12 月', weight: '0.50', barcode: '0077' },
    { minorder: 2.5, uselifeday: 12, weight: '0.50', barcode: '0077' },
  ],
])('%s', (_, basic, packet) => {
  expect(sent(edit(basic, 5))).toMatchObject(packet)
})

test('a selected property is not sent unless a SKU uses it', () => {
  const editing = edit(inColours, 5)
  const [colour, size] = editing.basic.prop
  // Selects colour 12 and the only size, although the SKU keys contain just 11 and 13.
  for (const choice of [colour.props[1], size, size.props[0]]) choice.selected = 1
  expect(sent(editing).prop).toEqual([{ prop_id: 1, prop_value_id: '11,13' }])
})

test.each([
  [
    'a ware with properties needs a SKU',
    { name: '毛巾', useprop: 1 },
    '选择使用辅助属性的商品至少要录入一个辅助属性',
  ],
  [
    'the same SKU twice is an error',
    { ...inColours, sku: [inColours.sku[0], { prop_value_id: '11' }] },
    '商品属性不能重复！',
  ],
  [
    'SKUs are not checked while properties are switched off',
    { ...inColours, useprop: 0 },
    undefined,
  ],
])('%s', (_, basic, message) => {
  expect(findFault(edit(basic, 5))?.message).toBe(message)
})
