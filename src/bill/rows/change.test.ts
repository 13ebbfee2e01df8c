/*
 * Checks which price, discount and amounts a goods row gets after an edit or after another
 * customer is chosen. The tested functions return only the changed fields, so the helpers merge
 * these over the row, and the result of one change can be passed to the next. No bill, cache or
 * server is involved: prices come from the goods record in the row and from the context.
 */
import { expect, test } from 'vitest'
import type { WarePrice } from '@/trade'
import { priceFieldsForCustomer, changeGridWareCore, type ChangedField } from './change'
import { createGoodsRow, type GoodsRow } from './row'

const price = (pricetype: number, amount: number | string, unitno = 0): WarePrice => ({
  pricetype,
  price: amount,
  unitno,
  prop_value_id: '',
  basic_id: 0,
})
const prices = { track: '6,14,5,4,2' }
/**
 * Sets the typed fields first and then merges the calculated ones, in the same order as an edit on
 * a bill. `context` can add a member card for this one change; it is not kept for the next.
 */
const change = (
  row: GoodsRow,
  changed: ChangedField,
  fields: Partial<GoodsRow>,
  context?: object,
) => {
  const next = { ...row, ...fields }
  return { ...next, ...changeGridWareCore(next, changed, { ...prices, ...context }) }
}
const added = (price: WarePrice[], context?: object) =>
  change(createGoodsRow({ ware: { id: 1, price }, quantity: 2 }), 'ware', {}, context)

test('new goods get their price, and another unit gets its own', () => {
  const row = added([price(2, 3), price(2, 33, 1)])
  expect(row).toMatchObject({ price: 3, pricetype: 2, taxsumto: 6 })
  const box = change(row, 'wareunit', { unitno: 1, unitrate: 12 })
  expect(box).toMatchObject({ price: 33, taxsumto: 66 })
})

// The lookup skips gifts, so the box price 33 is not used. Only a typed price counts: 5 × 2 = 10.
test('a gift is free in every unit unless a price is typed', () => {
  const gift = createGoodsRow({ ware: { id: 1, price: [price(2, 33, 1)] }, quantity: 2, state: 3 })
  const box = change(gift, 'wareunit', { unitno: 1, unitrate: 12 })
  expect(box).toMatchObject({ price: 0, taxsumto: 0 })
  expect(change(box, 'price', { price: 5 })).toMatchObject({ price: 5, taxsumto: 10 })
})

test('goods that already have a price keep it', () => {
  const row = createGoodsRow({ ware: { id: 1, price: [price(2, 3)] }, quantity: 2, price: 2.5 })
  expect(changeGridWareCore(row, 'ware')).toMatchObject({ price: 2.5, taxsumto: 5 })
})

// The card gives 10 × 2 × 95% = 19. The second change passes no card, so the lookup finds no
// discount and the typed 80 stays: 10 × 2 × 80% = 16.
test('a row gets the discount of the member card; without a card a typed discount stays', () => {
  const card = { cardtype: { right: [{ righttype: 1, basic_id: 0, quantity: 95 }] } }
  const row = added([price(2, 10)], { card })
  expect(row).toMatchObject({ discount: 95, taxsumto: 19 })
  expect(change(row, 'wareunit', { discount: 80 })).toMatchObject({ discount: 80, taxsumto: 16 })
})

// The price is 3 for two pieces and 2.7 for ten. Typing 2.9 sets the price type to 0, so the next
// change of quantity does not look up a price: 2.9 × 10 = 29.
test('a price that depends on the quantity is updated until another one is typed', () => {
  const row = added([price(4, '3,10,2.7,50,2.5')])
  expect(row).toMatchObject({ price: 3, pricetype: 4 })
  expect(change(row, 'quantity', { quantity: 10 })).toMatchObject({ price: 2.7, taxsumto: 27 })
  const typed = change(row, 'taxprice', { taxprice: 2.9 })
  expect(typed.pricetype).toBe(0)
  expect(change(typed, 'quantity', { quantity: 10 })).toMatchObject({ price: 2.9, taxsumto: 29 })
})

test('changing the quantity keeps the old price if the goods no longer have one', () => {
  const row = createGoodsRow({ ware: { id: 1 }, pricetype: 4, price: 3 })
  expect(change(row, 'quantity', { quantity: 2 })).toMatchObject({ price: 3, taxsumto: 6 })
})

/**
 * A price that applies only to the customer with id 7, who is chosen in the cases below.
 */
const own = { ...price(6, 4.8), basic_id: 7 }
const gold = { cardtype: { right: [{ righttype: 1, basic_id: 0, quantity: 95 }] } }
// Each case lists the prices of the goods, the fields that differ from the row `found`, the member
// card and the expected fields. A discount counts as typed if it is neither the bill's 90 nor the
// card's 95. So 95 gives way to 90 when the customer's own price applies (4.8 × 2 × 90% = 8.64),
// while 50 stays (4.8 × 2 × 50% = 4.8).
test.each<[string, WarePrice[], Partial<GoodsRow>, object | undefined, Partial<GoodsRow>]>([
  ['a price that was looked up', [price(2, 6), own], {}, undefined, { price: 4.8, taxsumto: 9.6 }],
  [
    'a price of the previous customer',
    [price(2, 6)],
    { price: 5, pricetype: 6 },
    undefined,
    { price: 6 },
  ],
  [
    'an amount typed earlier',
    [own],
    { lastPriceColumn: 'taxprice', taxprice: 6 },
    undefined,
    { price: 4.8, taxsumto: 9.6 },
  ],
  ['a typed price', [own], { pricetype: 0 }, undefined, { price: 6, pricetype: 0 }],
  ['a gift', [own], { state: 3, price: 0 }, undefined, { price: 0, taxsumto: 12 }],
  ['a price without a replacement', [], {}, undefined, { price: 6, taxsumto: 12 }],
  [
    'the discount of a card no longer applies',
    [own],
    { discount: 95 },
    gold,
    { discount: 90, taxsumto: 8.64 },
  ],
  ['the discount of a card applies now', [price(2, 6)], { discount: 90 }, gold, { discount: 95 }],
  ['a typed discount', [own], { discount: 50 }, gold, { discount: 50, taxsumto: 4.8 }],
])('prices after another customer is chosen: %s', (_, prices, fields, card, expected) => {
  const found = { price: 6, pricetype: 2, quantity: 2, taxsumto: 12 }
  const row = createGoodsRow({ ware: { id: 1, price: prices }, ...found, ...fields })
  const context = { track: '6,14,5,4,2', partner: { id: 7, name: '福来' }, card: card as never }
  expect({ ...row, ...priceFieldsForCustomer(row, context, 90) }).toMatchObject(expected)
})
