/*
 * Checks how goods are shown and priced: quantities in mixed units, the preparation of units by
 * `formatWare`, the choice of a price by `getBillPrice`, and the order of classes. The tests share
 * small builders for units, price rows and card rights. `water` is a function because `formatWare`
 * changes the ware it gets, so each test needs a new one.
 */
import { expect, test } from 'vitest'
import {
  formatWare,
  getBillPrice,
  getUnitQuantity,
  getWareUnitName,
  sortAssign,
  type Ware,
} from '.'

const unit = (unitno: number, unitname: string, unitrate: number, saleunit = 0) => ({
  unitno,
  unitname,
  unitrate,
  saleunit,
})

const water = (): Ware => ({
  id: 1,
  unitname: '个',
  barcode: '690',
  retailprice: 2,
  unit: [unit(1, '包', 10), unit(2, '箱', 100)],
})

// The largest unit comes first: 235.5 gives 2 of 100, then 3 of 10, and 5.5 base units remain. A
// rest of 0 is left out, but a quantity of 0 is still shown. Each part of a negative quantity has
// its own sign.
test.each([
  [230, '2箱3包'],
  [235.5, '2箱3包5.50个'],
  [-230, '-2箱-3包'],
  [7, '7.00个'],
  [0, '0.00个'],
])('%d in mixed units is %s', (quantity, text) => {
  expect(getUnitQuantity(quantity, water())).toBe(text)
})

test('quantities are in base units if there are no other units, or if these have no rate', () => {
  expect(getUnitQuantity(12, { unitname: '个', unit: [unit(1, '包', 0)] })).toBe('12.00个')
  expect(getUnitQuantity(12, { unitname: '个' })).toBe('12.00个')
  // The list has two units, so number 3 finds none and the name is empty.
  expect(getWareUnitName(water(), 3)).toBe('')
})

test('a second call of formatWare changes nothing', () => {
  const ware = formatWare(water())
  expect(ware.unit?.map(({ unitno, selected, show }) => [unitno, selected, show])).toEqual([
    [0, 1, 1],
    [1, 0, 1],
    [2, 0, 1],
  ])
  expect(ware.unit?.[0]).toMatchObject({ unitrate: 1, barcode: '690', retailprice: 2 })
  // The clone is needed because `formatWare` returns the same object that it changes. Without it,
  // the ware would be compared with itself and the test could not fail.
  expect(formatWare(structuredClone(ware))).toEqual(ware)
})

test('only wholesale units can be ordered if the ware is limited to them', () => {
  // The pack is the sale unit here, so the added base unit does not become one and gets `show` 0.
  const ware = formatWare({ ...water(), limitorderunit: 1, unit: [unit(1, '包', 10, 1)] })
  expect(ware.unit?.map(({ show }) => show)).toEqual([0, 1])
})

const row = (pricetype: number, price: number | string, basic_id = 0) => ({
  prop_value_id: '',
  unitno: 0,
  pricetype,
  basic_id,
  price,
})
/**
 * One row per price type, all for the base unit. The `basic_id` 31 and 7 are the `client_kind_id`
 * and the `id` of `client`, which ties these two prices to this partner.
 */
const priced: Ware = {
  price: [
    row(2, 9),
    row(3, 8),
    row(4, '9,10,8,20,7'),
    row(5, 6, 31),
    row(6, 5, 7),
    row(7, 4),
    row(1, 0),
  ],
}
const client = { id: 7, client_kind_id: 31 }
const right = (righttype: number, basic_id: number, quantity = 0) => ({
  righttype,
  basic_id,
  quantity,
})
const card = (...rights: ReturnType<typeof right>[]) => ({ cardtype: { right: rights } })

// The track lists price types in order of preference, and the first usable one decides. `kind`
// matters for quantity steps: the track "4,2" gives the price 9 of type 2 with kind 0, but the
// step text of type 4 with kind 4.
test.each([
  ["the partner's own price comes first", '6,2', client, null, 0, { type: 6, price: 5 }],
  ['without a partner, the next price type applies', '6,2', null, null, 0, { type: 2, price: 9 }],
  [
    'quantity steps are skipped if the company does not use them',
    '4,2',
    null,
    null,
    0,
    { type: 2, price: 9 },
  ],
  [
    'quantity steps are not used if an earlier type has a price',
    '2,4',
    null,
    null,
    4,
    { type: 2, price: 9 },
  ],
  ['quantity steps are returned as text', '4,2', null, null, 4, { type: 4, price: '9,10,8,20,7' }],
  ['the price for the grade of a customer', '5,2', client, null, 5, { type: 5, price: 6 }],
  ['a price of 0 is skipped', '1,3', null, null, 0, { type: 3, price: 8 }],
  [
    'the discount of a card is kept with the price of a later type',
    '14,2',
    null,
    card(right(1, 0, 90)),
    0,
    { type: 2, price: 9, discount: 90 },
  ],
  [
    'the last price that a card grants applies',
    '14,2',
    null,
    card(right(2, 1), right(2, 3)),
    0,
    { type: 14, price: 4 },
  ],
  ['other price types are skipped', '7,13,101,0', client, null, 0, { type: 0, price: 0 }],
  ['an empty price track gives no price', '', client, null, 0, { type: 0, price: 0 }],
])('price track: %s', (_, track, partner, member, kind, price) => {
  expect(getBillPrice(priced, '', 0, track, partner, member, kind)).toEqual(price)
})

test('empty quantity steps are skipped', () => {
  // The text of zeros is not an empty string, so a check for an empty text would not be enough to
  // skip it.
  const ware = { price: [row(4, '0,0,0,0,0'), row(2, 9)] }
  expect(getBillPrice(ware, '', 0, '4,2', null, null, 4)).toEqual({ type: 2, price: 9 })
})

test('a unit does not use the price of another unit', () => {
  expect(getBillPrice(priced, '', 1, '2,3', null).price).toBe(0)
})

test('classes follow their parent class; classes without a parent and circular ones are left out', () => {
  // Each pair is an id and its parent id. Class 5 names the parent 9, which does not exist, and
  // class 0 is its own parent. Class 4 comes before 3 because it belongs to 2, which is below 1.
  const rows = [
    [1, 0],
    [2, 1],
    [3, 0],
    [4, 2],
    [5, 9],
    [0, 0],
  ].map(([id, parent_id]) => ({ id, parent_id }))
  expect(sortAssign(rows).map(({ id }) => id)).toEqual([1, 2, 4, 3])
})
