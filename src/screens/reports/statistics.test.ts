/*
 * Checks what the sales and purchase reports show and which parameters they pass on. Totals and
 * rows are compared as one string of their texts. The filter tests start from
 * `createGroupings(sales)`: its groups give the filter rows, and the last test turns these into a
 * filter and then into parameters for the bill list. No page or server is involved.
 */
import { expect, test } from 'vitest'
import * as c from '@/core/constants'
import type { StatFigures } from '@/server/contract'
import { createFilter } from '../filter/filter'
import { billListParam, createFilterRows, createGroupings, purchases, sales } from './statistics'

const texts = (figures: { text: string | number }[]) => figures.map(({ text }) => text).join(' ')

// Each array holds quantity, amount and profit; the fourth text is profit * 100 / amount. Two
// negatives give a positive rate: -50 * 100 / -200 = 25. With amount 0 the rate is 0, so nothing
// is divided by 0.
test.each([
  ['zeros before the first response', {}, '0.00 ¥0.00 ¥0.00 0.00%'],
  ['amounts up to 10000 in full', [2, 10000, 2500], '2.00 ¥10000.00 ¥2500.00 25.00%'],
  [
    'larger amounts in units of 10000',
    [12345.5, 10000.01, 123456.78],
    '12345.50 ¥1万 ¥12.35万 1234.57%',
  ],
  ['negative amounts in full', [1, 100, -123456.7], '1.00 ¥100.00 ¥-123456.70 -123456.70%'],
  ['more returned than sold', [-3, -200, -50], '-3.00 ¥-200.00 ¥-50.00 25.00%'],
  ['a profit without sales', [0, 0, 5], '0.00 ¥0.00 ¥5.00 0.00%'],
])('totals of sales: %s', (_, figures, written) => {
  // The empty object of the first case is not an array, so all three values stay undefined and the
  // defaults of `totalFigures` apply.
  const [quantity, discountsumto, gainsumto] = Array.isArray(figures) ? figures : []
  expect(texts(sales.totalFigures({ quantity, discountsumto, gainsumto }))).toBe(written)
})

test('amounts in rows are always written in full', () => {
  const row = { gainsumto: -12345.6, discountsumtoper: 33.333, gainsumtoper: 0 } as StatFigures
  expect(texts(sales.shareFigures(row))).toBe('¥-12345.60 33.33% 0.00%')
  expect(texts(purchases.amountFigures({ discount: 5, sumto: 123456 } as StatFigures))).toBe(
    '¥5.00 ¥123456.00',
  )
})

test.each([
  [c.KVS_BASICTYPE_CUSTOMER, ['往来单位', '显示属性'], []],
  [c.KVS_BASICTYPE_WARE, ['商品'], ['往来单位', '显示属性']],
  [c.KVS_BASICTYPE_AREA, ['地区', '显示属性'], ['往来单位', '商品']],
])('a report grouped by type %i has no filter for %j', (basictype, missing, there) => {
  const captions = createFilterRows(createGroupings(sales), basictype).map(({ caption }) => caption)
  // Names the captions that should be absent but appear. This fails even if just one of them is
  // there.
  expect(missing.filter((caption) => captions.includes(caption))).toEqual([])
  expect(captions).toEqual(expect.arrayContaining(there))
})

test.each([
  ['a customer', c.KVS_BASICTYPE_CUSTOMER, { client_id: 5, client_name: '福来', stock_id: 3 }],
  [
    'a store, which replaces the store of the filter',
    c.KVS_BASICTYPE_STOCK,
    { client_id: 8, client_name: '万家', stock_id: 5, stock_name: '福来' },
  ],
])('the bill list of a row is filtered by %s', (_, basictype, expected) => {
  const groups = createGroupings(sales)
  const period = { startdate: 100, enddate: 200 }
  // Type 0 matches no group, so the filter has a row for each type. It holds customer 8 and store
  // 3, while the tapped record has id 5: the expected ids show which of them was replaced.
  const filter = createFilter(createFilterRows(groups, 0), period, {
    ...{ client_id: 8, client_name: '万家', stock_id: 3, stock_name: '主仓库' },
  })
  // A type without a chosen record, here the position, is still passed, with an empty name.
  expect(billListParam(groups, filter, basictype, { id: 5, name: '福来' })).toMatchObject({
    ...period,
    billstate: c.BILL_STATE_OVER,
    position_id: 0,
    position_name: '',
    ...expected,
  })
})
