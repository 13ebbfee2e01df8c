/*
 * Checks `expiryDate` with dates that go from text to a stamp and back.
 */
import { expect, test } from 'vitest'
import { stringToStamp } from '@/core/comDriver'
import { formatStampDate } from '@/core/filters'
import { expiryDate } from './shelfLife'

// One month after 31 January 2024 would be 31 February. With 29 days in that February, `Date`
// arrives at 2 March.
test.each([
  ['2024-01-31', 30, 0, '2024-03-01'],
  ['2024-01-31', 1, 1, '2024-03-02'],
  ['2023-01-31', 1, 1, '2023-03-03'],
  ['2024-11-15', 3, 1, '2025-02-15'],
  ['2024-02-29', 1, 2, '2025-03-01'],
  ['2024-01-31', 0, 1, ''],
])('made on %s, goods that keep %d of unit %d expire on "%s"', (made, life, unit, expires) => {
  const ware = { uselifeactive: 1, uselifeday: life, uselifetype: unit }
  expect(formatStampDate(expiryDate(ware, stringToStamp(made)))).toBe(expires)
})
