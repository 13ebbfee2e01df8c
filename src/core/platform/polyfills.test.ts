import { expect, test, vi } from 'vitest'

const newer: [object, string][] = [
  [Array.prototype, 'at'],
  [String.prototype, 'at'],
  [Object, 'hasOwn'],
  [String.prototype, 'replaceAll'],
]

const answers = () => [
  [0, 2, -1, -3, 3, -4].map((place) => [[1, 2, 3].at(place), 'abc'.at(place)]),
  ['own', 'toString', 'none'].map((name) => Object.hasOwn({ own: undefined }, name)),
  'a.b.c|'.replaceAll('.', '-'),
  'a(b(c'.replaceAll('(', '[$&]'),
  '1-22'.replaceAll(/\d/g, (digit) => `${Number(digit) + 1}`),
]

test('in a browser without these functions, the replacements return the same results', async () => {
  const expected = answers()
  const own = newer.map(([owner, name]) => Object.getOwnPropertyDescriptor(owner, name)!)
  for (const [owner, name] of newer) Reflect.deleteProperty(owner, name)
  try {
    vi.resetModules()
    await import('./polyfills')
    expect(answers()).toEqual(expected)
    expect(Object.keys(Array.prototype)).toEqual([])
  } finally {
    newer.forEach(([owner, name], place) => Object.defineProperty(owner, name, own[place]))
  }
})
