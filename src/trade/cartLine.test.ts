/*
 * Checks the price and the new quantity of a cart line with tables of cases, without a cart or a
 * server.
 */
import { expect, test } from 'vitest'
import { getCartPrice, getCartQuantity } from './cartLine'

// `pricedetail` holds the base price, then pairs of a starting quantity and its price.
// "10,5,9,10,8" means 10 at first, 9 from quantity 5 and 8 from 10. The line's own price is 1, so
// a result of 1 would show that the steps were not used.
test.each([
  ['below the first step', '10,5,9,10,8', 3, 10],
  ['first step reached', '10,5,9,10,8', 5, 9],
  ['just below the second step', '10,5,9,10,8', 9.99, 9],
  ['second step reached', '10,5,9,10,8', 10, 8],
  ['a step from quantity 0 on is ignored', '10,0,9,10,8', 5, 10],
  ['a second step without a price is ignored', '10,5,9,10', 20, 9],
  ['a step with the price 0 is ignored', '10,5,9,10,0', 20, 9],
  ['only the base price is rounded', '10.456,5,9.456,10,8', 1, 10.46],
  ['a step price stays as set', '10.456,5,9.456,10,8', 6, 9.456],
  ['steps as a list', [10, 5, 9, 10, 8], 10, 8],
])('step price: %s', (_, pricedetail, quantity, price) => {
  expect(getCartPrice({ quantity, price: 1, pricetype: 4, pricedetail })).toBe(price)
})

test('the price of the line applies if it has another price type or no steps', () => {
  expect(getCartPrice({ quantity: 9, price: 3, pricetype: 2, pricedetail: '1,2,1' })).toBe(3)
  expect(getCartPrice({ quantity: 9, price: 3, pricetype: 4, pricedetail: '' })).toBe(3)
})

// Only a set quantity is limited to 0. A step down from 0.5 gives -0.5.
test.each([
  ['set', 3, 1, true, 2.5, 2.5],
  ['never set below 0', 3, 1, true, -1, 0],
  ['one up, whatever the change', 3, 12, false, 5, 4],
  ['one down', 3, 12, false, -2, 2],
  ['no change counts as down', 3, 12, false, 0, 2],
  ['below zero', 0.5, 12, false, -1, -0.5],
])('quantity: %s', (_, old, unitrate, isset, change, quantity) => {
  expect(getCartQuantity(old, unitrate, isset, change)).toBe(quantity)
})
