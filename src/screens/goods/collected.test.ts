/*
 * Checks how taps on listed goods change a basket and what the list then shows. `createCartChange`
 * turns a tap into a change based on the current lines, `addDetail` applies it to the cache, and
 * quantities and sums are read back from `cache.detail`.
 */
import { expect, test } from 'vitest'
import { BillCache } from '@/data/billCache'
import {
  fillCartQuantities,
  hasSingleBasketLine,
  createCartChange,
  sumUp,
  type ListedWare,
} from './collected'

/**
 * The price 0.1 is chosen because adding it three times in floating point gives
 * 0.30000000000000004, not 0.3.
 */
const water = { id: 1, name: '矿泉水', unitno: 0, unitrate: 1, clientprice: 0.1, retailprice: 2 }
const shirt: ListedWare = { id: 2, name: '短袖', useprop: 1 }
const entry = (prop_value_id: string, unitno = 0, price = 9) => ({
  ware: { id: 2 },
  prop: { prop_value_id, unitno, unitrate: unitno ? 12 : 1, price, quantity: 1 },
})

const step = (cache: BillCache, row: ListedWare, quantity: number) =>
  cache.addDetail([createCartChange(row, quantity, cache.detail)])

test('taps change quantity and sums of a ware without rounding errors', () => {
  const cache = new BillCache(15004)
  for (let tap = 0; tap < 3; tap++) step(cache, water, 1)
  // The rows are copies, since `fillCartQuantities` writes `cartQuantity` into them.
  const rows = [{ ...water }, { ...shirt }] as ListedWare[]
  fillCartQuantities(rows, cache.detail)
  expect(rows.map(({ cartQuantity }) => cartQuantity)).toEqual([3, 0])
  expect(sumUp(cache.detail)).toEqual({ kindCount: 1, quantity: 3, sumto: 0.3 })
  // Taking back all three must leave no trace of the ware, so the number of kinds returns to 0
  // too.
  for (let tap = 0; tap < 3; tap++) step(cache, water, -1)
  expect(sumUp(cache.detail)).toEqual({ kindCount: 0, quantity: 0, sumto: 0 })
})

test('one more of a ware is added to its only line, keeping unit and price', () => {
  const cache = new BillCache(15004)
  expect(hasSingleBasketLine(shirt, cache.detail)).toBe(false)
  cache.addDetail([entry('11,21', 1, 100)])
  expect(hasSingleBasketLine(shirt, cache.detail)).toBe(true)
  // `shirt` itself has no unit or price, so both must come from the existing line: 2 * 100 = 200.
  step(cache, shirt, 1)
  expect(cache.detail[0].props).toMatchObject([
    { prop_value_id: '11,21', unitno: 1, quantity: 2, sumto: 200 },
  ])
  // Other property values make a second line, so the ware no longer has a single one.
  cache.addDetail([entry('12,21')])
  expect(hasSingleBasketLine(shirt, cache.detail)).toBe(false)
})
