/*
 * Checks how counts are entered, scanned, combined and merged, with lists of rows written as short
 * texts. `rows` parses such a text, the function under test runs on the result, and `toText` turns
 * the outcome back into text, so that a table can show input and output side by side. What the
 * text cannot express, such as batches, stock and ids, is checked on the row objects.
 */
import { expect, test } from 'vitest'
import type { CheckBatch, CheckRow } from '@/server/contract'
import {
  createCheckRow,
  addScannedGoods,
  enterCount,
  addRowsCountedMeanwhile,
  leftOutGoodsMessage,
  mergeCounts,
} from './counts'

const none: CheckBatch[] = []
/**
 * The id equals the `stock_id` that `rows` fills in. With another id, scanned goods would not
 * match an existing row.
 */
const STORE = { id: 5, name: '门店仓' }

/** Creates rows from a text: "1/7@3:5" is ware 1, SKU 7, position 3, quantity 5. SKU and position may be missing. */
const rows = (text: string): CheckRow[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((part) => {
      // The quantity stays text, whatever follows the colon, so a case can hold an empty count or
      // half-typed input such as "." or "3.".
      const [, ware, sku = '', position = 0, quantity] = /^(\d+)(?:\/(\w+))?(?:@(\d+))?:(.*)$/.exec(
        part,
      )!
      return {
        ...{
          ware_id: Number(ware),
          prop_value_id: sku,
          stock_id: 5,
          position_id: Number(position),
        },
        ...{ ware: {}, prop_value_name: '', stock_name: '', position_name: '' },
        ...{ stock_quantity: 0, stock_batch: [], quantity, batch: none },
      }
    })

const toText = (list: CheckRow[]) =>
  list
    .map(({ ware_id, prop_value_id, position_id, quantity }) =>
      [
        ware_id,
        prop_value_id && `/${prop_value_id}`,
        position_id ? `@${position_id}` : '',
        `:${quantity}`,
      ].join(''),
    )
    .join(' ')

// Adding to an existing row leaves the other rows alone, even those with 0. A new row removes rows
// that are 0 or empty: "1:0 2: 3:4" plus ware 9 gives "3:4 9:1".
test.each([
  ['the first piece gets a row', '', { id: 1 }, '1:1'],
  ['a second piece is added to the row', '1:2 2:1', { id: 1 }, '1:3 2:1'],
  ['a carton counts its pieces', '1:2', { id: 1, unitrate: 12 }, '1:14'],
  ['a piece is added to a fraction', '1:0.5', { id: 1 }, '1:1.5'],
  ['a SKU has a row of its own', '1:1 1/7:1', { id: 1, prop_value_id: '8' }, '1:1 1/7:1 1/8:1'],
  ['the row of another position stays as it is', '1@3:4', { id: 1 }, '1@3:4 1:1'],
  ['a row with a count of 0 takes the piece', '1:0 2:0', { id: 1 }, '1:1 2:0'],
  ['new goods remove rows with a count of 0', '1:0 2: 3:4', { id: 9 }, '3:4 9:1'],
  ['unfinished input in another row stays', '1:.', { id: 2 }, '1:. 2:1'],
  ['typed text is added to as a number', '1:3.', { id: 1 }, '1:4'],
])('scanning goods: %s', (_, before, { id, ...found }, after) => {
  const basic = { id, name: '' }
  expect(toText(addScannedGoods(rows(before), { ...found, basic }, STORE))).toBe(after)
})

// The columns are the rows that come back, the rows handed over, the rows now, and the result.
// What was counted meanwhile is the difference between the third and the second: 10 + (3 - 1) =
// 12. Without a difference the row is skipped, so "3." keeps its typed form.
test.each([
  ['counted there', '1:1 2:5', '1:1', '1:1', '1:1 2:5'],
  ['scanned here meanwhile', '1:1', '1:1', '1:1 2:1', '1:1 2:1'],
  ['both, in the same row', '1:10', '1:1', '1:3', '1:12'],
  ['both, for goods that had no row', '1:5', '', '1:1', '1:6'],
  ['removed there, but scanned here', '2:1', '1:0', '1:2', '2:1 1:2'],
  ['unfinished input that nobody changed', '1:3.', '1:2', '1:2', '1:3.'],
])('rows returned from another page: %s', (_, back, given, now, all) => {
  expect(toText(addRowsCountedMeanwhile(rows(back), rows(given), rows(now)))).toBe(all)
})

test.each([
  ['for a ware that was not in the check', '1:4', '2:0', '数量为0，未列入盘点！'],
  ['for a ware that was in the check', '1:4 2:7', '2:0', ''],
  ['for an emptied count', '1:4', '2:', ''],
  ['when another ware removes it', '1:0 3:0', '2:5', '数量为0，未列入盘点：水1'],
  ['when another ware removes it, but it has no stock', '1: 3:0', '2:5', ''],
  ['for a new ware that removes another one', '1:0', '2/7:0', '数量为0，未列入盘点：水1、水2 红'],
])('message about a count of 0: %s', (_, before, entered, tip) => {
  // Ware 3 gets no stock, so its removal goes unmentioned, while the others have 6 and are named.
  const [given, [counted]] = [before, entered].map((text) =>
    rows(text).map((row) => ({
      ...row,
      ware: { name: `水${row.ware_id}` },
      prop_value_name: row.prop_value_id && '红',
      stock_quantity: row.ware_id === 3 ? 0 : 6,
    })),
  )
  expect(leftOutGoodsMessage(given, enterCount(given, counted), counted)).toBe(tip)
})

test('clearing a count in the stock list does not count the goods as 0', () => {
  // The 8 is the quantity in the stock list. It goes into `stock_quantity` and must not show up as
  // a count.
  const listed = { ware_id: 1, stock: { id: 5 }, stock_id: 5, quantity: 8 } as never
  expect(toText(enterCount(rows('1:4'), createCheckRow(listed, '')))).toBe('1:')
  expect(toText(enterCount(rows('1:4'), createCheckRow(listed, 0)))).toBe('1:0')
})

test('batches entered on another page are kept if the goods are scanned here meanwhile', () => {
  const given = rows('1:2')
  const now = addScannedGoods(given, { basic: { id: 1, name: '' } }, STORE)
  const back = enterCount(given, { ...given[0], quantity: 7, batch: [{ blocknumber: 'A' }] })
  // One piece was scanned (3 - 2), so 7 becomes 8. The batches come from the returned row, because
  // the current row has none.
  expect(addRowsCountedMeanwhile(back, given, now)).toMatchObject([
    { quantity: 8, batch: [{ blocknumber: 'A' }] },
  ])
})

test('batches entered on another page are kept if the goods are scanned here for the first time', () => {
  const back = rows('1:5').map((row) => ({ ...row, batch: [{ blocknumber: 'A' }] }))
  const now = addScannedGoods([], { basic: { id: 1, name: '' } }, STORE)
  expect(addRowsCountedMeanwhile(back, [], now)).toMatchObject([
    { quantity: 6, batch: [{ blocknumber: 'A' }] },
  ])
})

// A row counts as unchanged only if it equals its counterpart in all known versions. In the last
// case 6 matches the first version but not the second (39), so it is kept as a change made here.
// Ware 2 is in a known version but not in the own rows, so it counts as removed here and is not
// appended.
test.each([
  ['nothing was changed', '1:2 2:3', ['1:2 2:3'], '1:2 2:3', '1:2 2:3'],
  ['counted here', '1:4 2:3 3:1', ['1:2 2:3'], '1:2 2:3', '1:4 2:3 3:1'],
  ['counted there', '1:2 2:3', ['1:2 2:3'], '1:9 2:3 3:1', '1:9 2:3 3:1'],
  ['counted in both places', '1:4', ['1:2'], '1:9', '1:4'],
  ['removed there', '1:2 2:3', ['1:2 2:3'], '1:2', '1:2'],
  ['removed here', '1:2', ['1:2 2:0'], '1:2 2:0', '1:2'],
  ['corrected here after a lost response', '1:6', ['1:6', '1:39 2:1'], '1:39 2:1', '1:6'],
])('merging the counts of two users: %s', (_, own, known, onServer, merged) => {
  expect(toText(mergeCounts(rows(own), known.map(rows), rows(onServer)))).toBe(merged)
})

test('saved rows keep their counts and take over id and stock from the server', () => {
  const saved = rows('1:2').map((row) => ({ ...row, stock_quantity: 9, id: 33 }))
  // The server leaves out empty fields.
  for (const row of saved as Partial<CheckRow>[]) delete row.prop_value_id
  // Ware 1 was changed here from 2 to 3, so it keeps its count while the server row supplies the
  // other fields. It is still found although `prop_value_id` is missing there.
  expect(mergeCounts(rows('1:3 2:1'), [rows('1:2')], saved)).toMatchObject([
    { id: 33, quantity: '3', stock_quantity: 9 },
    { ware_id: 2, quantity: '1', stock_quantity: 0 },
  ])
})
