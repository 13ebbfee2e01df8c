/*
 * Checks which of a ware's prices applies to a row. A list of price types in order of preference
 * is built from the bill type and the grid, and findPrice tries it for the row's unit and SKU
 * before it falls back to the base unit. Cases use the sale list unless they pass their own track.
 */
import { expect, test } from 'vitest'
import type { WarePrice } from '@/trade'
import { buyGrid, saleGrid } from './grids'
import { findPrice, priceTypesToTry } from './price'
import { createGoodsRow, type GoodsRow } from './row'

const price = (
  pricetype: number,
  amount: number | string,
  { unitno = 0, sku = '', basic_id = 0 } = {},
): WarePrice => ({ pricetype, price: amount, unitno, prop_value_id: sku, basic_id })

const SALE = priceTypesToTry(15004, saleGrid)
const partner = { id: 7, name: '福来', client_kind_id: 3 }
/**
 * The row fields and the context come last in their objects, so a case can override the defaults,
 * including the quantity of 1 and the track.
 */
const find = (prices: WarePrice[], row: Partial<GoodsRow> = {}, more: object = {}) =>
  findPrice(
    { ...createGoodsRow(), quantity: 1, ware: { id: 1, price: prices }, ...row },
    { track: SALE, partner, ...more },
  )

const box = { unitno: 1, unitrate: 12 }

// The last two values are the expected price and its pricetype. In the case that counts base
// units, one box is 12 pieces, which reaches the step at 10, so the price is 2.7 * 12 = 32.4. A
// lone purchase price is not in the sale list and gives 0 and 0.
test.each<[string, WarePrice[], Partial<GoodsRow>, number, number]>([
  ['the retail price', [price(2, 3)], {}, 3, 2],
  ["the customer's own before all", [price(2, 3), price(6, 2.5, { basic_id: 7 })], {}, 2.5, 6],
  ['not that of another customer', [price(2, 3), price(6, 2.5, { basic_id: 8 })], {}, 3, 2],
  ["the grade's", [price(2, 3), price(5, 2.8, { basic_id: 3 })], {}, 2.8, 5],
  ['a price by quantity', [price(2, 3), price(4, '3,10,2.7,50,2.5')], { quantity: 10 }, 2.7, 4],
  ['its own unit', [price(2, 3), price(2, 33, { unitno: 1 })], box, 33, 2],
  ['the base unit times the rate', [price(2, 3)], box, 36, 2],
  [
    'a price by quantity counts base units if it is set for the base unit',
    [price(4, '3,10,2.7,50,2.5')],
    { ...box, quantity: 1 },
    32.4,
    4,
  ],
  ['its own SKU', [price(2, 3), price(2, 4, { sku: '1,2' })], { prop_value_id: '1,2' }, 4, 2],
  [
    'the price of the goods for a SKU without its own',
    [price(2, 3)],
    { prop_value_id: '1,2' },
    3,
    2,
  ],
  ['none', [price(1, 2)], {}, 0, 0],
])('%s', (_, prices, row, expected, pricetype) => {
  expect(find(prices, row)).toMatchObject({ price: expected, pricetype })
})

test('a member card gives its discount and its special price', () => {
  const right = [
    { righttype: 1, basic_id: 0, quantity: 95 },
    { righttype: 2, basic_id: 3, quantity: 0 },
  ]
  const card = { cardtype: { right } }
  // The discount is returned beside the price and not deducted from it, so the price stays 3.
  expect(find([price(2, 3)], {}, { card })).toMatchObject({ price: 3, discount: 95 })
})

test('a purchase uses the purchase price, and an order prefers the order price to the retail price', () => {
  const prices = [price(1, 2), price(2, 3), price(3, 2.9)]
  const ask = (track: string) => find(prices, {}, { track }).price
  expect(ask(priceTypesToTry(15001, buyGrid))).toBe(2)
  // The order price 2.9 is not in the sale list, so a sale skips it and takes the retail price.
  expect(ask(priceTypesToTry(15004, saleGrid))).toBe(3)
  expect(ask(priceTypesToTry(10001, saleGrid))).toBe(2.9)
})
