// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { createDataToSave, fillForm } from '@/screens/basic/edit/dataToSave'
import type { EditState } from '@/screens/basic/edit/kind'
import { handle } from './handle'
import { companyOf, type World } from './world'
import { createWorld } from './worlds'

let world: World
let token: string

/**
 * `more` is spread at the top level of the request, beside `data`. Signing in needs this for its
 * name, password and app.
 */
const send = (method: string, data: unknown = {}, more: object = {}) =>
  JSON.parse(handle(world, { method, token, data, ...more }).body)
const signIn = (name: string) =>
  (token = send('login', undefined, { name, password: '123456', app_id: 23 }).result.token)

// The tests change and empty stored goods, so none may inherit the world of another.
beforeEach(() => {
  world = createWorld()
  signIn('13900139000')
})

/** Opens the edit form of a ware, or of a new one. */
function edit(basicid?: number): EditState {
  const components = { c1: { servermethod: 'basicEdit', basictype: 308, basicid } }
  const { data } = send('getPageData', { components }).result.components.c1
  // `fillForm` completes this bare state in place, which is why the same object is returned.
  const editing = { basictype: 308, basicid, contact: 0, contactOpen: false, basic: {}, plug: {} }
  fillForm(editing, data)
  return editing
}
const save = (editing: EditState) => send('saveBasic', createDataToSave(editing))

const goods = () => companyOf(world, 57).records[308]

test('changing the name of a ware changes nothing else, whatever features it has', () => {
  // The copy must be deep and taken first, because the saves below change the stored goods.
  const before = structuredClone(goods())
  for (const { id } of before) {
    const editing = edit(id)
    editing.basic.name = '新名'
    expect(save(editing).msg).toBeFalsy()
  }
  // Comparing after all saves also reveals a save that altered a different ware or moved one in
  // the list.
  for (const [place, ware] of before.entries()) {
    // Special prices of the additional units are recalculated from those of the base unit.
    const price = expect.arrayContaining(ware.price as object[])
    // Fields and price rows that a save adds are accepted, but a changed or lost old one fails.
    expect(goods()[place]).toMatchObject({
      ...ware,
      name: '新名',
      price,
      updateflag: expect.any(Number),
    })
  }
})

/** Opens the edit form of a new ware and fills it in. */
function editNew(name: string, fields: object = {}) {
  const editing = edit()
  Object.assign(editing.basic, { name, ...fields })
  return editing
}

test.each<[string, (editing: EditState) => void, string]>([
  ['the code of another ware', ({ basic }) => (basic.code = 'SP0001'), '编号SP0001已被使用！'],
  [
    "the barcode of another ware's carton",
    ({ basic }) => (basic.barcode = '69000000001941'),
    '条码69000000001941已被使用！',
  ],
  [
    'one barcode twice in a ware',
    ({ basic }) => {
      Object.assign(basic, { barcode: '77' })
      // The rate is needed because `checkWare` looks at rates first and would refuse the unit for
      // that. Then the ware's own 77 enters the set of used barcodes, and the carton's 77 is found
      // there.
      Object.assign(basic.unit[0], { unitname: '箱', unitrate: '6', barcode: '77' })
    },
    '条码77已被使用！',
  ],
  ['a unit without a rate', ({ basic }) => (basic.unit[0].unitname = '箱'), '请输入箱的换算率！'],
])('%s is refused, and the ware is not saved', (_, change, message) => {
  const count = goods().length
  const editing = editNew('桂花糕')
  change(editing)
  expect(save(editing).msg).toBe(message)
  expect(goods()).toHaveLength(count)
})

test('several goods and units can have no barcode, which may be sent as 0', () => {
  for (const name of ['桂花糕', '绿豆糕']) {
    // `readBarcode` turns '0' into an empty text, which `barcodesOf` drops. If '0' were kept, the
    // second ware would be refused because the first one has it.
    const editing = editNew(name, { barcode: '0' })
    for (const [place, unit] of editing.basic.unit.entries())
      Object.assign(unit, { unitname: '盒箱'[place], unitrate: 6 * (place + 1) })
    // At place 0 the unit is 盒 with rate 6, at place 1 it is 箱 with rate 12. Named units need a
    // rate above 0.
    expect(save(editing).msg).toBeFalsy()
  }
})

test('a property value cannot be deleted while SKUs use it, in goods or only in bills', () => {
  const property = companyOf(world, 57).records[2007].find(({ name }) => name === '颜色')!
  const [red, , white] = property.props as { id: number; name: string }[]
  // A value is deleted by leaving it out of the list that is sent. The result is the refusal
  // message, or something falsy on success.
  const without = ({ id }: { id: number }) =>
    send('saveBasic', {
      ...{ basictype: 2007, basicid: property.id, name: '颜色' },
      props: (property.props as { id: number }[]).filter((value) => value.id !== id),
    }).msg
  expect(without(red)).toBe('红已被使用，不能删除！')
  expect(without(white)).toBeFalsy()
  // With properties, SKUs and prices removed from all goods, the bills alone must still protect
  // the value.
  for (const ware of goods()) Object.assign(ware, { prop: [], sku: [], price: [] })
  expect(without(red)).toBe('红已被使用，不能删除！')
})

test('the goods of a cart are returned with their prices, and unknown ids are left out', () => {
  const [ware] = goods()
  const components = { c1: { servermethod: 'warearray', wareids: [ware.id, 1] } }
  const { data } = send('getPageData', { components }).result.components.c1
  // `toMatchObject` compares the lengths of arrays, so an entry for the unknown id 1 would fail
  // the test.
  expect(data).toMatchObject([{ id: ware.id, price: [{ unitno: 0, clientprice: 2 }] }])
})
