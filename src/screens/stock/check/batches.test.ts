import { expect, test } from 'vitest'
import { countBatches, hasDoubles } from './batches'

test.each([
  ['two that nobody has filled in', [{}, {}], true],
  ['one number on two days', [{ blocknumber: 'A', productdate: 1 }, { blocknumber: 'A' }], false],
  ['an emptied number is not one that was never typed', [{ blocknumber: '' }, {}], false],
  ['all the same but the count', [{ provider_id: 1, quantity: 1 }, { provider_id: 1 }], true],
])('doubles: %s', (_, batches, doubles) => {
  expect(hasDoubles(batches)).toBe(doubles)
})

test('a batch counts when it is known by its number, or by its day and provider; without one the count stays', () => {
  const known = [
    { blocknumber: 'A', quantity: '2.5' },
    { blocknumber: 'B' },
    { productdate: 1, provider_id: 1, quantity: 1 },
  ]
  const unknown = [{ quantity: 9 }, { productdate: 1, quantity: 9 }]
  const before = { quantity: 7, batch: [] }
  expect(countBatches([...known, ...unknown], before)).toEqual({ quantity: 3.5, batch: known })
  expect(countBatches(unknown, before)).toEqual(before)
})
