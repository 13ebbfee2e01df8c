/*
 * Checks which freight mode the settings give for a way of delivery, and how many pieces or
 * kilograms a list of goods then counts.
 */
import { expect, test } from 'vitest'
import { getFreightMode, countFreightUnits } from './freight'

const goods = (weight: unknown, ...lines: [quantity: number, unitrate: number][]) => ({
  ware: { weight },
  props: lines.map(([quantity, unitrate]) => ({ quantity, unitrate })),
})

// By pieces, 1.5 + 1 = 2.5 is rounded up to 3, and the `unitrate` 12 plays no part. By kilograms,
// it does: 0.25 * 2 * 12 = 6.
test.each([
  ['by pieces: each line counts in its own unit', 0, [goods(1, [1.5, 12]), goods(1, [1, 1])], 3],
  ['by kilograms: the weight of all base units', 1, [goods('0.25', [2, 12])], 6],
  ['by kilograms: a tiny binary error is not rounded up', 1, [goods(0.07, [100, 1])], 7],
  ['by kilograms: goods without a weight count as 0', 2, [goods(undefined, [5, 1])], 0],
])('freight %s', (_, mode, lines, value) => {
  expect(countFreightUnits(mode, lines)).toBe(value)
})

test.each([
  ['by express', 0, 0],
  ['by carrier', 3, 1],
  ['to the door', 1, undefined],
  ['by pick-up', 2, undefined],
])('the settings decide on the freight for goods delivered %s', (_, deliverymode, mode) => {
  // `express_freight_mode` is absent here, which has to count as mode 0.
  const system = { express_use_freight: '1', logist_use_freight: 1, logist_freight_mode: '1' }
  expect(getFreightMode(system, deliverymode)).toBe(mode)
  expect(getFreightMode({ express_use_freight: '0' }, deliverymode)).toBeUndefined()
})
