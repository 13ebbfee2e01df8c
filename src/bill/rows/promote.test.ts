import { expect, test } from 'vitest'
import type { Promotion } from '@/core/session'
import type { BillCard } from '@/server/contract'
import { promoteRows, sortGifts } from './promote'
import { goodsRow, type GoodsRow } from './row'

const row = (id: number, sumto: number, more: Partial<GoodsRow> = {}): GoodsRow => ({
  ...goodsRow(),
  ware: { id, parent_path: `1,${id * 10}`, brand_id: id, tag: [{ id: id + 100 }] },
  quantity: 2,
  sumto,
  ...more,
})
const promotion = (more: Partial<Promotion>): Promotion => ({
  id: 1,
  promoteweek: 127,
  rangemode: 0,
  promotemode: 0,
  promotevalue: 90,
  ...more,
})
/** A Wednesday. */
const now = new Date(2026, 11, 23, 12).getTime() / 1000
const run = (rows: GoodsRow[], promotions: Promotion[], card?: BillCard) =>
  promoteRows(rows, promotions, { now, card })
const results = (rows: GoodsRow[], promotions: Promotion[], card?: BillCard) =>
  run(rows, promotions, card).promoted.map(({ row, promote_id, figure, value }) => [
    row.ware.id,
    promote_id,
    figure,
    value,
  ])

const tiers = [
  { value1: '100', value2: 95 },
  { value1: 200, value2: '90' },
]

test.each<[string, Partial<Promotion>, unknown[]]>([
  [
    'a discount on all',
    {},
    [
      [1, 1, 'discount', 90],
      [2, 1, 'discount', 90],
    ],
  ],
  [
    'a price on one ware',
    { rangemode: 4, rangevalue: [{ id: '2' }], promotemode: 3, promotevalue: '5' },
    [[2, 1, 'discountprice', 5]],
  ],
  ['a class', { rangemode: 1, rangevalue: [{ id: 20 }] }, [[2, 1, 'discount', 90]]],
  ['a brand', { rangemode: 2, rangevalue: [{ id: 1 }] }, [[1, 1, 'discount', 90]]],
  ['a tag', { rangemode: 3, rangevalue: [{ id: 102 }] }, [[2, 1, 'discount', 90]]],
  ['a range of nothing', { rangemode: 4 }, []],
  [
    'the highest tier reached',
    { promotemode: 1, promotevalue: tiers },
    [
      [1, 1, 'discount', 95],
      [2, 1, 'discount', 95],
    ],
  ],
  [
    'a tier by quantity in base units',
    { promotemode: 4, promotevalue: [{ value1: 4, value2: 8 }] },
    [
      [1, 1, 'discountprice', 8],
      [2, 1, 'discountprice', 8],
    ],
  ],
  [
    'an amount off each row',
    { promotemode: 5, promotevalue: [{ value1: 100, value2: 20 }] },
    [
      [1, 1, 'discountsumto', 40],
      [2, 1, 'discountsumto', 50],
    ],
  ],
  ['no tier reached', { promotemode: 1, promotevalue: [{ value1: 500, value2: 5 }] }, []],
  ['another weekday', { promoteweek: 127 - 4 }, []],
  ['members only', { card_type_ids: [5] }, []],
  [
    'bills without a card',
    { card_type_ids: ['0'] },
    [
      [1, 1, 'discount', 90],
      [2, 1, 'discount', 90],
    ],
  ],
])('%s', (_, more, expected) => {
  expect(results([row(1, 60), row(2, 70)], [promotion(more)])).toEqual(expected)
})

test('the first promotion takes its rows out of what the next one counts', () => {
  const first = promotion({ rangemode: 4, rangevalue: [{ id: 1 }] })
  const second = promotion({ id: 2, promotemode: 1, promotevalue: tiers })
  expect(results([row(1, 60), row(2, 70)], [first, second])).toEqual([[1, 1, 'discount', 90]])
  expect(results([row(1, 60), row(2, 170)], [first, second]).at(-1)).toEqual([2, 2, 'discount', 95])
})

test('gifts that are due come, those that are not go, and their quantity follows', () => {
  const gift = (ware_id: number, quantity: number) => ({
    ware_id,
    quantity,
    prop_value_id: '',
    prop_value_name: '',
  })
  const give = { promotemode: 6, promotevalue: [{ value1: 4, give: [gift(8, 2), gift(9, 1)] }] }
  const given = (id: number, promote_id = 1) => row(id, 0, { state: 3, promote_id, quantity: 1 })
  const rows = [row(1, 60), row(2, 70), given(8), given(7), given(9, 5)]
  const { due } = run(rows, [promotion(give)])
  const { kept, stale, missing } = sortGifts(rows, due)
  expect([...kept]).toEqual([[rows[2], 2]])
  expect(stale).toEqual([rows[3], rows[4]])
  expect(missing).toEqual([{ ...gift(9, 1), promote_id: 1 }])
  expect(sortGifts(rows, []).stale).toHaveLength(3)
})
