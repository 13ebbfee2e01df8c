import { expect, test } from 'vitest'
import { getFreightMode, getFreightValue } from './freight'

const goods = (weight: unknown, ...lines: [quantity: number, unitrate: number][]) => ({
  ware: { weight },
  props: lines.map(([quantity, unitrate]) => ({ quantity, unitrate })),
})

test.each([
  ['pieces, each line in its own unit', 0, [goods(1, [1.5, 12]), goods(1, [1, 1])], 3],
  ['kilograms of all base units', 1, [goods('0.25', [2, 12])], 6],
  ['a sum that is whole but for its binary digits', 1, [goods(0.07, [100, 1])], 7],
  ['goods without a weight', 2, [goods(undefined, [5, 1])], 0],
])('freight goes by %s', (_, mode, lines, value) => {
  expect(getFreightValue(mode, lines)).toBe(value)
})

test.each([
  ['by express', 0, 0],
  ['by carrier', 3, 1],
  ['to the door', 1, undefined],
  ['fetched', 2, undefined],
])('what is delivered %s is counted by the settings', (_, deliverymode, mode) => {
  const system = { express_use_freight: '1', logist_use_freight: 1, logist_freight_mode: '1' }
  expect(getFreightMode(system, deliverymode)).toBe(mode)
  expect(getFreightMode({ express_use_freight: '0' }, deliverymode)).toBeUndefined()
})
