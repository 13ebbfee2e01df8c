import { expect, test } from 'vitest'
import { PROMOTE_MODE_DIR_DISCOUNT, PROMOTE_MODE_QUANTITY_QUANTITY } from '@/core/constants'
import { findEqualRow } from './merge'
import { goodsRow, type GoodsRow } from './row'

const cola: Partial<GoodsRow> = { ware: { id: 1 }, price: 3, unitno: 1, quantity: 1 }

const promotion = { promoteweek: 127, rangemode: 0, promotevalue: 90 }
const promotions = [
  { ...promotion, id: 8, promotemode: PROMOTE_MODE_DIR_DISCOUNT },
  { ...promotion, id: 9, promotemode: PROMOTE_MODE_QUANTITY_QUANTITY },
]

test.each<[string, Partial<GoodsRow>, boolean]>([
  ['the same goods', {}, true],
  ['from another store, with a remark', { stock_out_id: 7, memo: '冰' }, true],
  ['at the same price in other words', { price: '3' as unknown as number }, true],
  ['other goods', { ware: { id: 2 } }, false],
  ['another unit', { unitno: 0 }, false],
  ['another SKU', { prop_value_id: '4' }, false],
  ['another price', { price: 2.5 }, false],
  ['another discount', { discount: 90 }, false],
  ['a discount that a promotion gave', { discount: 90, promote_id: 8 }, true],
  ['a discount beside the gift of a promotion', { discount: 90, promote_id: 9 }, false],
  ['another tax rate', { taxrate: 13 }, false],
  ['a gift', { state: 3 }, false],
  ['a gift by hand', { state: 1 }, true],
])('a row takes new goods in: %s', (_, fields, joins) => {
  const row = goodsRow({ ...cola, ...fields })
  expect(findEqualRow([row], goodsRow(cola), promotions)).toBe(joins ? row : undefined)
})

test('the tenth can joins the nine whose price has gone down with their number', () => {
  const nine = goodsRow({ ...cola, pricetype: 4, price: 2.7 })
  expect(findEqualRow([nine], goodsRow({ ...cola, pricetype: 4 }))).toBe(nine)
  expect(findEqualRow([nine], goodsRow({ ...cola, pricetype: 2 }))).toBeUndefined()
})
