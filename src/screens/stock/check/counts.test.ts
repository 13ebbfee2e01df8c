import { expect, test } from 'vitest'
import type { CheckBatch, CheckRow } from '@/server/contract'
import {
  createCheckRow,
  addScannedGoods,
  enterCount,
  addCountedSince,
  leftOutMessage,
  mergeCounts,
} from './counts'

const none: CheckBatch[] = []
const STORE = { id: 5, name: '门店仓' }

/** Rows as "goods@position:quantity", in the store unless told. */
const rows = (text: string): CheckRow[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((part) => {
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

const told = (list: CheckRow[]) =>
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

test.each([
  ['the first piece has a row', '', { id: 1 }, '1:1'],
  ['another one is added to it', '1:2 2:1', { id: 1 }, '1:3 2:1'],
  ['a carton counts its pieces', '1:2', { id: 1, unitrate: 12 }, '1:14'],
  ['half a pound and one', '1:0.5', { id: 1 }, '1:1.5'],
  ['a SKU has a row of its own', '1:1 1/7:1', { id: 1, prop_value_id: '8' }, '1:1 1/7:1 1/8:1'],
  ['a count on a shelf is another one', '1@3:4', { id: 1 }, '1@3:4 1:1'],
  ['a row counted as nothing takes it', '1:0 2:0', { id: 1 }, '1:1 2:0'],
  ['goods that are new send empty rows away', '1:0 2: 3:4', { id: 9 }, '3:4 9:1'],
  ['a text without a number stays', '1:.', { id: 2 }, '1:. 2:1'],
  ['typed text goes on as a number', '1:3.', { id: 1 }, '1:4'],
])('scanned: %s', (_, before, { id, ...found }, after) => {
  const basic = { id, name: '' }
  expect(told(addScannedGoods(rows(before), { ...found, basic }, STORE))).toBe(after)
})

test.each([
  ['counted in the list', '1:1 2:5', '1:1', '1:1', '1:1 2:5'],
  ['scanned in the meantime', '1:1', '1:1', '1:1 2:1', '1:1 2:1'],
  ['both, on one row', '1:10', '1:1', '1:3', '1:12'],
  ['both, for the first time', '1:5', '', '1:1', '1:6'],
  ['a row that went there and was scanned here', '2:1', '1:0', '1:2', '2:1 1:2'],
  ['text that nobody touched', '1:3.', '1:2', '1:2', '1:3.'],
])('taken back: %s', (_, back, given, now, all) => {
  expect(told(addCountedSince(rows(back), rows(given), rows(now)))).toBe(all)
})

test.each([
  ['a ware that was not in the check', '1:4', '2:0', '数量为0，未列入盘点！'],
  ['a ware that was', '1:4 2:7', '2:0', ''],
  ['no count at all', '1:4', '2:', ''],
  [
    'another ware, after one of which the books hold some',
    '1:0 3:0',
    '2:5',
    '数量为0，未列入盘点：水1',
  ],
  ['another ware, after one that was not counted', '1: 3:0', '2:5', ''],
  ['both at once', '1:0', '2/7:0', '数量为0，未列入盘点：水1、水2 红'],
])('what is told of a count of 0: %s', (_, before, entered, tip) => {
  const [given, [counted]] = [before, entered].map((text) =>
    rows(text).map((row) => ({
      ...row,
      ware: { name: `水${row.ware_id}` },
      prop_value_name: row.prop_value_id && '红',
      stock_quantity: row.ware_id === 3 ? 0 : 6,
    })),
  )
  expect(leftOutMessage(given, enterCount(given, counted), counted)).toBe(tip)
})

test('goods whose count was cleared in the stock list are not counted as none', () => {
  const listed = { ware_id: 1, stock: { id: 5 }, stock_id: 5, quantity: 8 } as never
  expect(told(enterCount(rows('1:4'), createCheckRow(listed, '')))).toBe('1:')
  expect(told(enterCount(rows('1:4'), createCheckRow(listed, 0)))).toBe('1:0')
})

test('batches entered elsewhere stay with what was scanned since', () => {
  const given = rows('1:2')
  const now = addScannedGoods(given, { basic: { id: 1, name: '' } }, STORE)
  const back = enterCount(given, { ...given[0], quantity: 7, batch: [{ blocknumber: 'A' }] })
  expect(addCountedSince(back, given, now)).toMatchObject([
    { quantity: 8, batch: [{ blocknumber: 'A' }] },
  ])
})

test('what was scanned while a ware was counted in batches elsewhere leaves them as they are', () => {
  const back = rows('1:5').map((row) => ({ ...row, batch: [{ blocknumber: 'A' }] }))
  const now = addScannedGoods([], { basic: { id: 1, name: '' } }, STORE)
  expect(addCountedSince(back, [], now)).toMatchObject([
    { quantity: 6, batch: [{ blocknumber: 'A' }] },
  ])
})

test.each([
  ['nobody has counted', '1:2 2:3', ['1:2 2:3'], '1:2 2:3', '1:2 2:3'],
  ['counted here', '1:4 2:3 3:1', ['1:2 2:3'], '1:2 2:3', '1:4 2:3 3:1'],
  ['counted there', '1:2 2:3', ['1:2 2:3'], '1:9 2:3 3:1', '1:9 2:3 3:1'],
  ['counted in both places', '1:4', ['1:2'], '1:9', '1:4'],
  ['gone there', '1:2 2:3', ['1:2 2:3'], '1:2', '1:2'],
  ['gone here', '1:2', ['1:2 2:0'], '1:2 2:0', '1:2'],
  ['put right here after a save without an answer', '1:6', ['1:6', '1:39 2:1'], '1:39 2:1', '1:6'],
])('two count in one check: %s', (_, here, said, there, all) => {
  expect(told(mergeCounts(rows(here), said.map(rows), rows(there)))).toBe(all)
})

test('saved rows keep their counts and learn what the books say', () => {
  const saved = rows('1:2').map((row) => ({ ...row, stock_quantity: 9, id: 33 }))
  // An answer has no member without a value.
  for (const row of saved as Partial<CheckRow>[]) delete row.prop_value_id
  expect(mergeCounts(rows('1:3 2:1'), [rows('1:2')], saved)).toMatchObject([
    { id: 33, quantity: '3', stock_quantity: 9 },
    { ware_id: 2, quantity: '1', stock_quantity: 0 },
  ])
})
