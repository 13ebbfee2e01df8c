/*
 * Checks when newly added goods may raise the quantity of an existing row instead of becoming a
 * row of their own. Each case builds one existing row and a fresh one from the same base goods,
 * and expects either that very row object or undefined.
 */
import { expect, test } from 'vitest'
import { PROMOTE_MODE_DIR_DISCOUNT, PROMOTE_MODE_QUANTITY_QUANTITY } from '@/core/constants'
import { findMergeableRow } from './merge'
import { createGoodsRow, type GoodsRow } from './row'

const cola: Partial<GoodsRow> = { ware: { id: 1 }, price: 3, unitno: 1, quantity: 1 }

/**
 * findMergeableRow reads only the id and promotemode of a promotion, so these shared values do not
 * affect the result.
 */
const promotion = { promoteweek: 127, rangemode: 0, promotevalue: 90 }
const promotions = [
  { ...promotion, id: 8, promotemode: PROMOTE_MODE_DIR_DISCOUNT },
  { ...promotion, id: 9, promotemode: PROMOTE_MODE_QUANTITY_QUANTITY },
]

test.each<[string, Partial<GoodsRow>, boolean]>([
  ['the same goods', {}, true],
  ['from another store, with a note', { stock_out_id: 7, memo: '冰' }, true],
  ['the same price as text', { price: '3' as unknown as number }, true],
  ['other goods', { ware: { id: 2 } }, false],
  ['another unit', { unitno: 0 }, false],
  ['another SKU', { prop_value_id: '4' }, false],
  ['another price', { price: 2.5 }, false],
  ['another discount', { discount: 90 }, false],
  ['a discount from a promotion', { discount: 90, promote_id: 8 }, true],
  ['a discount on goods with a promotion that gives gifts', { discount: 90, promote_id: 9 }, false],
  ['another tax rate', { taxrate: 13 }, false],
  ['a gift', { state: 3 }, false],
  ['a gift that the user has added', { state: 1 }, true],
])('whether new goods are added to an existing row: %s', (_, fields, joins) => {
  const row = createGoodsRow({ ...cola, ...fields })
  expect(findMergeableRow([row], createGoodsRow(cola), promotions)).toBe(joins ? row : undefined)
})

test('goods are added to a row whose price went down because of its quantity', () => {
  // With pricetype 4 on both rows, 2.7 and 3 are not compared. With 2 on the new row they are, and
  // the difference prevents the merge.
  const nine = createGoodsRow({ ...cola, pricetype: 4, price: 2.7 })
  expect(findMergeableRow([nine], createGoodsRow({ ...cola, pricetype: 4 }))).toBe(nine)
  expect(findMergeableRow([nine], createGoodsRow({ ...cola, pricetype: 2 }))).toBeUndefined()
})
