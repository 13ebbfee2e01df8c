import { expect, test } from 'vitest'
import { getRangeTier, getTierPrice } from './topUpTiers'

const range = (beginsumto: number, endsumto: number, givemode: number, givesumto: number) => ({
  ...{ savemode: 0, givemode, beginsumto, endsumto, givesumto },
})
const tiers = [
  { savemode: 1, givemode: 0, beginsumto: 100, endsumto: 0, givesumto: 95 },
  range(0, 500, 0, 98),
  range(300, 400, 1, 280),
]

test.each([
  ['within a range', 200, 196],
  ['in two ranges: the later one', 350, 280],
  ['at the end of a range', 500, 490],
  ['at its beginning', 0, undefined],
  ['beyond all ranges', 600, undefined],
  ['a price of full cents', 19.9, 19.5],
])('topping up a value %s', (_, value, price) => {
  const tier = getRangeTier(tiers, value)
  expect(tier && getTierPrice(tier, value)).toBe(price)
})
