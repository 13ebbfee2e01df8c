/*
 * Fills a ware from a cart through `fillCartQuantities`, mounts the buttons for it and compares
 * their `aria-label`s in order.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { Cart } from '@/data/cart'
import { fillCartQuantities, type ListedWare } from '../../goods/collected'
import CartButtons from './CartButtons.vue'

const BOTTLE = 0
const BOX = 1

test.each([
  ['the unit of the card', BOTTLE, ['减少', '数量', '增加']],
  ['another unit', BOX, ['选规格']],
])('buttons of a card if the cart has the ware in %s', (_, unitno, names) => {
  const cart = new Cart()
  cart.set([{ ware: { id: 1 }, prop: { unitno, quantity: 2 } }])
  // The ware stays in `BOTTLE` in both cases. With the cart line in `BOX`, the single button 选规格
  // replaces the three that change the quantity.
  const ware: ListedWare = { id: 1, name: '矿泉水', unitno: BOTTLE }
  fillCartQuantities([ware], cart.data)
  const buttons = mount(CartButtons, { props: { ware } }).findAll('button')
  expect(buttons.map((button) => button.attributes('aria-label'))).toEqual(names)
})
