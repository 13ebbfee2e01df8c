/*
 * Checks what a new goods row takes from its own data, from its ware and from the head of the
 * bill. `head` builds the smallest bill that `fillGridWare` accepts.
 */
import { expect, test } from 'vitest'
import { fillGridWare, defaultStoreFields, type BillHead } from './fill'
import { allotGrid, buyGrid, saleGrid, type Grid } from './grids'
import { createGoodsRow, type GoodsRow } from './row'

const main = { id: 7, name: '总仓' }
const shop = { id: 8, name: '门店' }
/**
 * Both stores are set for every grid, so only the keys of the grid decide which of them a row
 * gets.
 */
const head = (grid: Grid, defdiscount = '', deftax = ''): BillHead => ({
  grid,
  controls: {
    defdiscount: { text: defdiscount },
    deftax: { text: deftax },
    stock_in: { value: shop },
    stock_out: { value: main },
  },
})
/**
 * The ware's own unit is 瓶; unit 1 is a 箱 of 12.
 */
const ware = { id: 1, unitname: '瓶', unit: [{ unitno: 1, unitname: '箱', unitrate: 12 }] }

// The default 95.5 becomes 95 because the head's numbers are read as integers. Defaults outside 1
// to 100 count as 100.
test.each<[string, Partial<GoodsRow>, string, string, Partial<GoodsRow>]>([
  [
    'nothing set',
    {},
    '',
    '',
    { discount: 100, taxrate: 0, unitno: 0, unitrate: 1, unitname: '瓶' },
  ],
  ['the defaults of the head', {}, '95.5', '13.9', { discount: 95, taxrate: 13 }],
  ['a default discount of 0', {}, '0', '', { discount: 100 }],
  ['a default discount above 100', {}, '120', '', { discount: 100 }],
  ['terms of its own', { discount: 80, taxrate: 6 }, '95', '13', { discount: 80, taxrate: 6 }],
  ['a barcode without unit', { unitno: undefined, unitrate: undefined }, '', '', { unitrate: 1 }],
  ['a further unit without name', { unitno: 1, unitrate: 12 }, '', '', { unitname: '箱' }],
])('a new row with %s', (_, data, defdiscount, deftax, fields) => {
  expect(fillGridWare({ ware, ...data }, head(saleGrid, defdiscount, deftax))).toMatchObject(fields)
})

test.each<[string, Grid, number, number]>([
  ['a sale: where goods leave', saleGrid, 0, 7],
  ['a transfer: both', allotGrid, 8, 7],
  ['a purchase: none', buyGrid, 0, 0],
])('the stores that a new row gets on %s', (_, grid, stock_in_id, stock_out_id) => {
  expect(fillGridWare({ ware }, head(grid))).toMatchObject({ stock_in_id, stock_out_id })
})

// `toEqual` also proves that no `stock_in` fields are returned, since `saleGrid` has no such key.
test('a store that was chosen for a row stays', () => {
  expect(defaultStoreFields(createGoodsRow({ stock_out_id: 9 }), head(saleGrid))).toEqual({})
})
