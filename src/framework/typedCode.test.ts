/*
 * Checks how `isTypedAmount` tells amounts typed by hand from short scanned codes, by characters
 * and the pauses between them.
 */
import { expect, test } from 'vitest'
import { isTypedAmount } from './typedCode'

test.each<[text: string, gaps: number[], isAmount: boolean]>([
  ['105', [60, 60], true],
  ['1000', [130, 2, 2], true],
  ['128.50', [52, 47, 58, 50, 46], true],
  ['100', [5, 5], false],
  ['100000', [80, 80, 80, 80, 80], false],
  ['100000', [80, 130, 80, 80, 80], true],
  ['5123456', [200, 5, 5, 5, 5, 5], false],
  ['000', [5, 5], true],
  ['12345678', [130, 130, 130, 130, 130, 130, 130], false],
  ['25+', [130, 130], true],
  ['SP0001', [130, 130, 130, 130, 130], false],
  ['12-3', [5, 5, 130], false],
])('%s, typed with pauses of %j ms, is an amount: %s', (text, gaps, isAmount) => {
  // The first key has no entry in `gaps`, so its gap is undefined; `isTypedAmount` does not read
  // it.
  const keys = [...text].map((key, index) => ({ key, gap: gaps[index - 1], isHeld: false }))
  expect(isTypedAmount(keys)).toBe(isAmount)
})
