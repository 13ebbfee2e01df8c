/*
 * Checks that normalizeNumber turns full-width digits into plain ones and gives undefined for text
 * with separators, units or a second point.
 */
import { expect, test } from 'vitest'
import { normalizeNumber } from './numberInput'

test.each([
  ['12.50', '12.50'],
  ['１２．５', '12.5'],
  ['12。', '12.'],
  ['-3', '-3'],
  ['', ''],
  [' 8 ', '8'],
  ['1,000', undefined],
  ['１，０００', undefined],
  ['1.2.3', undefined],
  ['¥5', undefined],
  ['12元', undefined],
])('"%s" typed as a number is "%s"', (typed, text) => {
  expect(normalizeNumber(typed)).toBe(text)
})
