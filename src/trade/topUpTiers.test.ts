/*
 * Checks that `getRangeTier` picks the right offer and that `getTopUpPrice` calculates its price.
 */
import { expect, test } from 'vitest'
import { getRangeTier, getTopUpPrice } from './topUpTiers'

const range = (beginsumto: number, endsumto: number, givemode: number, givesumto: number) => ({
  ...{ savemode: 0, givemode, beginsumto, endsumto, givesumto },
})
/**
 * The ranges overlap on purpose: 200 costs 98 percent, which is 196, while 350 also lies in the
 * last range and costs its fixed price of 280.
 */
const tiers = [
  { savemode: 1, givemode: 0, beginsumto: 100, endsumto: 0, givesumto: 95 },
  range(0, 500, 0, 98),
  range(300, 400, 1, 280),
]

test.each([
  ['by a value within a range', 200, 196],
  ['by a value in two ranges, where the later one applies', 350, 280],
  ['by the value at the end of a range', 500, 490],
  ['by the value at its beginning, which is excluded', 0, undefined],
  ['by a value beyond all ranges', 600, undefined],
  ['with a price that is rounded to cents', 19.9, 19.5],
])('topping up a card %s', (_, value, price) => {
  const tier = getRangeTier(tiers, value)
  expect(tier && getTopUpPrice(tier, value)).toBe(price)
})
