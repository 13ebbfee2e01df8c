/*
 * Feeds keys through textAfterKey, each result being the input for the next key, and checks the
 * limits of stepQuantity.
 */
import { expect, test } from 'vitest'
import { stepQuantity, textAfterKey } from './keypad'

// From 1.2, the second point is ignored, 3 gives 1.23, and 4 is dropped as a third decimal.
test.each([
  ['', '0 0 5', '5'],
  ['0', '. 5', '0.5'],
  ['', '1 . 0 5', '1.05'],
  ['1.2', '. 3 4', '1.23'],
  ['', '. 5', '0.5'],
  ['12', 'delete delete delete', ''],
  ['12', 'next ok', '12'],
])('"%s" and the keys %s give "%s"', (text, keys, result) => {
  expect(keys.split(' ').reduce((typed, key) => textAfterKey(typed, key), text)).toBe(result)
})

test.each([
  ['3', '3'],
  ['0', '0'],
  ['.', '7.'],
  ['delete', ''],
])('a preset 7 and the key %s give "%s"', (key, result) => {
  expect(textAfterKey('7', key, true)).toBe(result)
})

test.each([
  [2.3, -1, 1.3],
  ['0.5', -1, 0],
  ['', 1, 1],
])('%s and a step of %d give %d', (quantity, by, result) => {
  expect(stepQuantity(quantity, by)).toBe(result)
})
