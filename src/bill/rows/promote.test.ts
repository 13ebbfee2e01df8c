/*
 * Checks how active promotions change the rows of a bill and which gifts they add, update or
 * remove. Most cases go through a helper that applies promotions to two rows of 60 and 70 and
 * compares the resulting amounts; the others inspect the returned changes directly. Changes are
 * kept in a Map with the row objects as keys, so a result can only be looked up with the same
 * objects that were passed in.
 */
import { expect, test } from 'vitest'
import type { Promotion } from '@/core/session'
import type { BillCard } from '@/server/contract'
import { findPromotionChanges } from './promote'
import { createGoodsRow, type GoodsRow } from './row'

/**
 * The ids are derived from the ware id so that each kind of range can tell the rows apart: ware 2
 * has class 20, brand 2 and tag 102.
 */
const row = (id: number, sumto: number, more: Partial<GoodsRow> = {}) =>
  createGoodsRow({
    ware: { id, parent_path: `1,${id * 10}`, brand_id: id, tag: [{ id: id + 100 }] },
    quantity: 2,
    price: sumto / 2,
    sumto,
    ...more,
  })
/**
 * By default a promotion covers all goods on all weekdays with a discount value of 90, which turns
 * 60 into 54 and 70 into 63.
 */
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
  findPromotionChanges(rows, promotions, { now, card })

/** Returns the prices of two rows of 60 and 70 after the promotions. */
const cost = (promotions: Partial<Promotion>[], card?: BillCard) => {
  const rows = [row(1, 60), row(2, 70)]
  const { changes } = run(rows, promotions.map(promotion), card)
  // A row without a change, or whose change sets no discounted amount, counts with its original
  // amount.
  return rows.map((entry) => changes.get(entry)?.discountsumto ?? entry.sumto)
}

/**
 * The rows total 130, which reaches both tiers, so the second one with 90 applies. Numbers may
 * also arrive as text.
 */
const tiers = [
  { value1: '100', value2: 95 },
  { value1: 130, value2: '90' },
]
/**
 * The 20 is taken off each covered row and not once from the total: 60 becomes 40 and 70 becomes
 * 50.
 */
const off = [{ value1: 100, value2: 20 }]
const member = (id: number) => ({ id: 1, name: '', cardtype: { id } })

test.each<[string, Partial<Promotion>, [number, number]]>([
  ['a discount on all', {}, [54, 63]],
  ['a class', { rangemode: 1, rangevalue: [{ id: 20 }] }, [60, 63]],
  ['a brand', { rangemode: 2, rangevalue: [{ id: 1 }] }, [54, 70]],
  ['a tag', { rangemode: 3, rangevalue: [{ id: '102' }] }, [60, 63]],
  ['one ware', { rangemode: 4, rangevalue: [{ id: 1 }] }, [54, 70]],
  ['an empty range', { rangemode: 4 }, [60, 70]],
  ['a price', { promotemode: 3, promotevalue: '5' }, [10, 10]],
  ['the highest tier reached', { promotemode: 1, promotevalue: tiers }, [54, 63]],
  ['no tier reached', { promotemode: 1, promotevalue: [{ value1: 131, value2: 5 }] }, [60, 70]],
  [
    'a price from a number of pieces',
    { promotemode: 4, promotevalue: [{ value1: 4, value2: 8 }] },
    [16, 16],
  ],
  ['an amount off each row', { promotemode: 5, promotevalue: off }, [40, 50]],
  ['a weekday', { promoteweek: 4 }, [54, 63]],
  ['another weekday', { promoteweek: 127 - 4 }, [60, 70]],
  ['members only', { card_type_ids: [5] }, [60, 70]],
  ['bills without a card', { card_type_ids: ['0'] }, [54, 63]],
])('%s', (_, more, expected) => {
  expect(cost([more])).toEqual(expected)
})

test('the price of a promotion is that of a single piece, so a carton costs a multiple of it', () => {
  const special = promotion({ promotemode: 3, promotevalue: '1.8' })
  // A rate of 12 gives 1.8 * 12 = 21.6. A rate of 0 counts as 1, otherwise the price would be 0.
  const rows = [12, 0].map((unitrate) => row(1, 60, { unitrate }))
  const { changes } = run(rows, [special])
  expect(rows.map((entry) => changes.get(entry)?.discountprice)).toEqual([21.6, 1.8])
})

test('a promotion that only applies to one type of card', () => {
  expect(cost([{ card_type_ids: [5] }], member(5))).toEqual([54, 63])
  expect(cost([{ card_type_ids: [0, 4] }], member(5))).toEqual([60, 70])
})

test('rows of the first promotion do not count for the next one', () => {
  const first = { rangemode: 4, rangevalue: [{ id: 1 }] }
  const next = (value1: number) => ({
    id: 2,
    promotemode: 1,
    promotevalue: [{ value1, value2: 50 }],
  })
  // The first promotion has claimed the row of 60, so only 70 counts towards the next threshold:
  // 100 is missed, while exactly 70 is enough and halves the row to 35.
  expect(cost([first, next(100)])).toEqual([54, 70])
  expect(cost([first, next(70)])).toEqual([54, 35])
})

test('a threshold is reached in spite of floating-point errors', () => {
  // In floating point 0.1 + 0.7 is slightly less than 0.8, so a plain comparison would miss the
  // tier.
  const rows = [0.1, 0.7].map((sumto, place) => row(place + 1, sumto))
  const give = { promotemode: 1, promotevalue: [{ value1: 0.8, value2: 50 }] }
  expect(run(rows, [promotion(give)]).changes.size).toBe(2)
})

test('a typed amount on a row with a promotion stays, and so do the amounts when the promotion ends', () => {
  const typed = row(1, 60, { state: 2, promote_id: 1, discount: 90, taxsumto: 53.99 })
  // The row already has the discount of 90, so only the promotion mark is returned. Recalculating
  // would replace the typed 53.99.
  expect(run([typed], [promotion({})]).changes.get(typed)).toEqual({ state: 2, promote_id: 1 })
  expect(run([typed], []).changes.get(typed)).toEqual({ state: 0, promote_id: 0 })
})

test('due gifts are added, others removed, and quantities updated', () => {
  const gift = (ware_id: number, quantity: number) => ({
    ware_id,
    quantity,
    prop_value_id: '',
    prop_value_name: '',
  })
  const give = { promotemode: 6, promotevalue: [{ value1: 4, give: [gift(8, 2), gift(9, 1)] }] }
  const given = (id: number) => row(id, 0, { state: 3, promote_id: 1, quantity: 1 })
  // The two sold rows have 2 pieces each and reach the threshold of 4. Of the gifts on the bill, 8
  // is still due but with quantity 2, and 7 is no longer due.
  const rows = [row(1, 60), row(2, 70), given(8), given(7)]

  const { changes, outdatedGifts, newGifts } = run(rows, [promotion(give)])
  // Gift rows get no promotion mark, because that would replace the state by which they are
  // recognised as gifts.
  expect(rows.map((entry) => changes.get(entry)?.state)).toEqual([2, 2, undefined, undefined])
  expect(changes.get(rows[2])).toMatchObject({ quantity: 2, taxsumto: 0 })
  expect(outdatedGifts).toEqual([rows[3]])
  expect(newGifts).toEqual([{ ...gift(9, 1), promote_id: 1, state: 3 }])
  // Without promotions no gift is due, so both gift rows must go.
  expect(run(rows, []).outdatedGifts).toHaveLength(2)
})
