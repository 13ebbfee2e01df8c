import { expect, test } from 'vitest'
import { formatStampDate } from '@/core/filters'
import { stringToStamp } from '@/core/comDriver'
import { countBatches, expiryOf, hasDoubles } from './batches'

test.each([
  ['2024-01-31', 30, 0, '2024-03-01'],
  ['2024-01-31', 1, 1, '2024-03-02'],
  ['2023-01-31', 1, 1, '2023-03-03'],
  ['2024-11-15', 3, 1, '2025-02-15'],
  ['2024-02-29', 1, 2, '2025-03-01'],
  ['2024-01-31', 0, 1, ''],
])('made on %s, goods that keep %d of unit %d expire on "%s"', (made, life, unit, expires) => {
  const ware = { uselifeactive: 1, uselifeday: life, uselifetype: unit }
  expect(formatStampDate(expiryOf(ware, stringToStamp(made)))).toBe(expires)
})

test.each([
  ['two that nobody has filled in', [{}, {}], true],
  ['one number on two days', [{ blocknumber: 'A', productdate: 1 }, { blocknumber: 'A' }], false],
  ['an emptied number is not one that was never typed', [{ blocknumber: '' }, {}], false],
  ['all the same but the count', [{ provider_id: 1, quantity: 1 }, { provider_id: 1 }], true],
])('doubles: %s', (_, batches, doubles) => {
  expect(hasDoubles(batches)).toBe(doubles)
})

test('a batch counts when it is known by its number, or by its day and provider', () => {
  const known = [
    { blocknumber: 'A', quantity: '2.5' },
    { blocknumber: 'B' },
    { productdate: 1, provider_id: 1, quantity: 1 },
  ]
  const unknown = [{ quantity: 9 }, { productdate: 1, quantity: 9 }]
  expect(countBatches([...known, ...unknown])).toEqual({ quantity: 3.5, batch: known })
})
