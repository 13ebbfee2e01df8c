/*
 * Records what the built-in functions return, deletes them, and expects the same results from the
 * replacements.
 */
import { expect, test, vi } from 'vitest'

const functions: [object, string][] = [
  [Array.prototype, 'at'],
  [String.prototype, 'at'],
  [Object, 'hasOwn'],
  [String.prototype, 'replaceAll'],
]

const results = () => [
  [0, 2, -1, -3, 3, -4].map((place) => [[1, 2, 3].at(place), 'abc'.at(place)]),
  ['own', 'toString', 'none'].map((name) => Object.hasOwn({ own: undefined }, name)),
  'a.b.c|'.replaceAll('.', '-'),
  'a(b(c'.replaceAll('(', '[$&]'),
  '1-22'.replaceAll(/\d/g, (digit) => `${Number(digit) + 1}`),
]

test('in a browser without these functions, the replacements return the same results', async () => {
  const expected = results()
  const own = functions.map(([owner, name]) => Object.getOwnPropertyDescriptor(owner, name)!)
  for (const [owner, name] of functions) Reflect.deleteProperty(owner, name)
  try {
    // Makes the import run the file's code again even if it was loaded before.
    vi.resetModules()
    await import('./polyfills')
    expect(results()).toEqual(expected)
    // The added `at` must not be enumerable, or `for...in` over an array would list it.
    expect(Object.keys(Array.prototype)).toEqual([])
  } finally {
    // Restores the built-in functions even after a failure.
    functions.forEach(([owner, name], place) => Object.defineProperty(owner, name, own[place]))
  }
})
