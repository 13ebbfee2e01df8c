/*
 * Checks how the figures of a goods row follow from one typed number. Each test types into a row
 * through `type`, which feeds the result of one change into the next, so `lastPriceColumn` is
 * carried along as in a real row. The cases cover rounding, the choice between a new price and a
 * new discount, and finding the typed price again in a saved row.
 */
import { expect, test } from 'vitest'
import { PRICE_TYPE_RETAIL } from '@/core/constants'
import { recalculatedFields, findTypedPriceColumn, type NumberField } from './figures'
import { createGoodsRow, type GoodsRow } from './row'

/**
 * The typed value must be in the row before the calculation, which reads it from there.
 */
const type = (old: GoodsRow, column: NumberField, value: number, keepPrice?: boolean): GoodsRow => {
  const typed = { ...old, [column]: value }
  return { ...typed, ...recalculatedFields(typed, column, keepPrice) }
}

/** 3 pieces at 10, reduced to 90 %, plus 13 % tax. */
const sold = type(createGoodsRow({ price: 10, discount: 90, taxrate: 13 }), 'quantity', 3)

test('changing the quantity updates all amounts', () => {
  expect(sold).toMatchObject({
    sumto: 30,
    discountprice: 9,
    discountsumto: 27,
    taxation: 3.51,
    taxprice: 10.17,
    taxsumto: 30.51,
  })
})

// For `taxsumto` 30, the amount before tax is 30 / 1.13 = 26.55, and `sumto` is 26.55 / 0.9 =
// 29.5. It is not 3 times the rounded price 9.83, which would be 29.49.
test.each<[NumberField, number, Partial<GoodsRow>]>([
  ['taxsumto', 30, { price: 9.83, sumto: 29.5, discountsumto: 26.55, taxation: 3.45 }],
  [
    'taxprice',
    9,
    { price: 8.85, sumto: 26.54, discountsumto: 23.89, taxation: 3.11, taxsumto: 27 },
  ],
  ['discountprice', 8, { discount: 80, discountsumto: 24, taxation: 3.12, taxsumto: 27.12 }],
  ['discountsumto', 20, { discount: 66.67, price: 10, sumto: 30 }],
  ['discountprice', 12, { price: 12, discount: 100, discountsumto: 36 }],
  ['sumto', 60, { price: 20, discountsumto: 54 }],
  ['taxrate', 0, { taxation: 0, taxsumto: 27 }],
  ['discount', 0, { discountsumto: 0, taxsumto: 0 }],
])('%s typed as %d', (column, value, figures) => {
  expect(type(sold, column, value)).toMatchObject({ ...figures, [column]: value })
})

test.each<[NumberField, number, NumberField, number]>([
  ['taxprice', 33.6, 'taxsumto', 336],
  // The calculated price, 1.08, leads to the same total for 3 pieces, but to 10.98 for 10.
  ['taxprice', 1.1, 'taxsumto', 11],
  ['discountprice', 8.4, 'discountsumto', 84],
  ['price', 8.4, 'sumto', 84],
  ['taxsumto', 30, 'taxsumto', 100],
])('the %s that was typed last stays when the quantity changes', (column, value, amount, sumto) => {
  const typed = type(sold, column, value)
  expect(type(typed, 'quantity', 10)).toMatchObject({ [amount]: sumto })
  // Clearing `lastPriceColumn` imitates a saved row, so the column has to be found from the
  // amounts alone.
  const reopened: GoodsRow = {
    ...typed,
    lastPriceColumn: findTypedPriceColumn(createGoodsRow({ ...typed, lastPriceColumn: undefined })),
  }
  expect(type(reopened, 'quantity', 10)).toMatchObject({ [amount]: sumto })
})

// The price with tax, 1.24, leads back to the same amounts as 1.1 before tax. Only `pricetype`
// decides which of the two is tried first.
test('a reopened row with a price from the price list is calculated from the price before tax', () => {
  const listed = createGoodsRow({ price: 1.1, taxrate: 13, pricetype: PRICE_TYPE_RETAIL })
  expect(findTypedPriceColumn(type(listed, 'quantity', 1))).toBe('price')
})

// Without `keepPrice`, a `discountprice` of 12 would raise the price. Here it gives 36 / 30 = 120
// %.
test.each<[NumberField, number, Partial<GoodsRow>]>([
  ['discountprice', 12, { discount: 120, taxsumto: 40.68 }],
  ['taxsumto', 33.9, { discount: 100, discountsumto: 30 }],
])('with keepPrice, the price stays when the %s becomes %d', (column, value, figures) => {
  expect(type(sold, column, value, true)).toMatchObject({ price: 10, sumto: 30, ...figures })
})

test('half a cent is rounded up in spite of floating-point errors', () => {
  const sold = type(createGoodsRow({ price: 2.05 }), 'quantity', 0.3)
  expect(sold).toMatchObject({ sumto: 0.62, taxsumto: 0.62 })
})

// The amount 45.9 * 0.35 is rounded to 16.07, and 16.07 / 0.35 would give 45.91. The price must
// therefore come from the typed number, not from the amount.
test.each<NumberField>(['discountprice', 'taxprice'])(
  'with a quantity of 0.35, a typed %s of 45.90 is not changed by rounding',
  (column) => {
    const weighed = type(createGoodsRow({ price: 10 }), 'quantity', 0.35)
    expect(type(weighed, column, 45.9)).toMatchObject({ price: 45.9, taxsumto: 16.07 })
  },
)

test('a price can be typed before the quantity', () => {
  const priced = type(createGoodsRow({ taxrate: 13 }), 'taxprice', 11.3)
  expect(priced).toMatchObject({ price: 10, taxprice: 11.3, taxsumto: 0 })
  expect(type(priced, 'quantity', 2)).toMatchObject({ taxsumto: 22.6, sumto: 20 })
})
