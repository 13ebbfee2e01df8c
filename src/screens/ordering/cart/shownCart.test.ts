/*
 * Checks how a stored cart is brought up to date with the ware records of the server. `cartWith`
 * fills a real `Cart` with outdated lines, `ware` builds the current record through `formatWare`,
 * and the tests compare the lines, the visible items and the totals afterwards. The mock `keep`
 * stands for saving, so its calls show whether a cart was saved.
 */
import { expect, test, vi } from 'vitest'
import { Cart, type CartChange } from '@/data'
import { formatWare, type Ware } from '@/trade'
import type { ChosenWare } from '../../goods/skus'
import { tickedTotals } from '../tickedTotals'
import { updateCartLines, withCurrentWareData, shownItems } from './shownCart'

const ware = (id: number, more: object = {}) =>
  formatWare({
    id,
    unitname: '瓶',
    price: [{ unitno: 0, prop_value_id: '', clientprice: 3, retailprice: 4, pricetype: 2 }],
    ...more,
  } as unknown as Ware) as unknown as ChosenWare

/**
 * The price 9 and the unit name 旧 are outdated on purpose. They differ from the current records,
 * so a line that was not refreshed is noticed.
 */
const cartChange = (id: number, prop: Partial<CartChange['prop']> = {}): CartChange => ({
  ware: { id },
  prop: { quantity: 2, price: 9, unitname: '旧', ...prop },
})

function cartWith(...changes: CartChange[]) {
  const keep = vi.fn()
  const cart = new Cart(keep)
  cart.set(changes)
  // Saves made while the cart is being filled must not count in the tests.
  keep.mockClear()
  return { cart, keep }
}

const inBoxes = {
  unit: [{ unitno: 1, unitname: '箱', unitrate: 12 }],
  price: [{ unitno: 1, prop_value_id: '', clientprice: 30, retailprice: 36, pricetype: 2 }],
}
/**
 * At the default quantity of 2, the expected price is 2.5 instead of the `clientprice` of 3.
 */
const inSteps = {
  price: [
    { unitno: 0, prop_value_id: '', clientprice: 3, pricetype: 4, pricedetail: '3,2,2.5,10,2' },
  ],
}
const inSkus = {
  usepropprice: 1,
  prop: [{}],
  sku: [{ prop_value_id: '11', prop_value_name: '红' }],
  price: [{ unitno: 0, prop_value_id: '11', clientprice: 7, retailprice: 8, pricetype: 2 }],
}

// A record's `price` replaces the default list as a whole. Old SKUs alone do not untick a line:
// with `useprop: 0` and no chosen SKU it stays ticked, with `useprop: 1` it does not. Without a
// current price, the line keeps its 9 but is unticked.
test.each([
  ['in its base unit', {}, {}, { price: 3, retailprice: 4, unitname: '瓶' }],
  ['in another unit', inBoxes, { unitno: 1 }, { price: 30, unitname: '箱' }],
  ['with a quantity discount', inSteps, {}, { price: 2.5 }],
  ['of a SKU', inSkus, { prop_value_id: '11' }, { price: 7, prop_value_name: '红' }],
  ['of a SKU that no longer exists', { sku: inSkus.sku }, { prop_value_id: '12' }, { selected: 0 }],
  ['of goods that are now sold by SKU', { sku: inSkus.sku, useprop: 1 }, {}, { selected: 0 }],
  ['of goods that are no longer sold by SKU', { sku: inSkus.sku, useprop: 0 }, {}, { selected: 1 }],
  ['without a current price', { price: [] }, {}, { price: 9, selected: 0 }],
])('updates names and price of a line %s', (_, record, prop, today) => {
  const { cart } = cartWith(cartChange(1, prop))
  expect(withCurrentWareData(cart.data[0].props[0], ware(1, record))).toMatchObject(today)
})

test('goods that are no longer sold stay in the cart, but are hidden and not ordered', () => {
  const { cart } = cartWith(cartChange(1), cartChange(2))
  const wares = [ware(2)]
  updateCartLines(cart, wares)
  expect(cart.data).toHaveLength(2)
  expect(shownItems(cart, wares).map(({ item }) => item.ware.id)).toEqual([2])
  // Only ware 2 counts: 2 pieces at the refreshed price of 3. Ware 1 is still in `cart.data`, so
  // the total is right only because `updateCartLines` has unticked it.
  expect(tickedTotals(cart.data)).toEqual({ kindCount: 1, quantity: 2, sumto: 6 })
})

test('a cart that is already up to date is not saved again', () => {
  const { cart, keep } = cartWith(cartChange(1))
  updateCartLines(cart, [ware(1)])
  // The first update changes the price from 9 to 3 and saves once. The second finds identical
  // data, so the count stays at 1.
  expect(keep).toHaveBeenCalledTimes(1)
  updateCartLines(cart, [ware(1)])
  expect(keep).toHaveBeenCalledTimes(1)
})
