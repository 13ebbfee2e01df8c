/*
 * Checks how edited batch rows become a count and how a count becomes rows again, including which
 * rows are ignored and which clash as duplicates.
 */
import { expect, test } from 'vitest'
import { createCountFromBatches, hasDuplicateBatches, batchRowsOf } from './batches'

// Number, date and provider form the key that is compared, and rows with none of the three are
// left out. In the third case '' and undefined both become 0, so the keys are equal.
test.each([
  ['two rows without batch data', [{ quantity: 1 }, { blocknumber: '', quantity: 2 }], false],
  ['one number, two dates', [{ blocknumber: 'A', productdate: 1 }, { blocknumber: 'A' }], false],
  ['emptied and missing number', [{ blocknumber: '', productdate: 1 }, { productdate: 1 }], true],
  ['different quantities only', [{ provider_id: 1, quantity: 1 }, { provider_id: 1 }], true],
])('finding duplicate batches: %s', (_, batches, hasDuplicates) => {
  expect(hasDuplicateBatches(batches)).toBe(hasDuplicates)
})

test('all quantities are added up, and rows with batch data are returned as batches', () => {
  const named = [
    { blocknumber: 'A', quantity: '2.5' },
    { blocknumber: 'B' },
    { productdate: 1, quantity: 40 },
    { provider_id: 1, quantity: '0' },
  ]
  // The 9 and the '1' join the total (2.5 + 40 + 9 + 1 = 52.5) but name no batch. The last two
  // rows have neither a quantity nor a number, so they are dropped.
  const rest = [{ quantity: 9 }, { blocknumber: '', quantity: '1' }, { productdate: 1 }, {}]
  expect(createCountFromBatches([...named, ...rest])).toEqual({
    quantity: 52.5,
    batch: named,
  })
  const rowsToIgnore = [{ productdate: 1 }, { quantity: '' }, { quantity: '.' }]
  expect(createCountFromBatches(rowsToIgnore)).toBeUndefined()
})

test('a quantity without a batch gets a row for editing, and is kept', () => {
  const batch = [{ blocknumber: 'A', quantity: '2.5' }]
  const scanned = { quantity: 4.5, batch }
  expect(batchRowsOf(scanned)).toEqual([...batch, { quantity: 2 }])
  expect(createCountFromBatches(batchRowsOf(scanned))).toEqual(scanned)
  expect(batchRowsOf({ quantity: '', batch: [] })).toEqual([])
})
