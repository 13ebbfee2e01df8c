/*
 * Checks the texts on a goods tile and whether the ware can be ordered. Each case overrides a few
 * fields of a common ware and of neutral settings, so a row names just what matters to it.
 */
import { expect, test } from 'vitest'
import { getNoteBesidePrice, canOrder, stockText, type WareCardSettings } from './halfCard'

/**
 * With all zeros, the quantity is shown, goods without stock can be ordered and nothing stands
 * beside the price.
 */
const settingsWith = (settings: Partial<WareCardSettings> = {}): WareCardSettings => ({
  display_type: 0,
  order_stockware_type: 0,
  zero_not_order: 0,
  ...settings,
})
const water = {
  minorder: 12,
  clientprice: 2.5,
  retailprice: 3,
  stockquantity: 5,
  orderlimit: 0,
  unitname: '瓶',
}

// `orderlimit` decides the text before stock does, but 1 (预售) leaves the order check to stock and
// `zero_not_order`, while 2 (停售) forbids orders even with 5 in stock.
test.each([
  ['the quantity in stock', {}, {}, '5.00瓶', true],
  ['no stock, orders allowed', { stockquantity: 0 }, {}, '0.00瓶', true],
  ['no stock, orders not allowed', { stockquantity: 0 }, { zero_not_order: 1 }, '0.00瓶', false],
  ['in stock, quantity hidden', {}, { order_stockware_type: 2 }, '有货', true],
  ['sold out, quantity hidden', { stockquantity: 0 }, { order_stockware_type: 2 }, '已售馨', true],
  ['stock hidden', {}, { order_stockware_type: 3 }, '', true],
  ['presale without stock', { orderlimit: 1, stockquantity: 0 }, {}, '预售', true],
  [
    'presale without stock, orders not allowed',
    { orderlimit: 1, stockquantity: 0 },
    { zero_not_order: 1 },
    '预售',
    false,
  ],
  ['no longer sold, though in stock', { orderlimit: 2 }, {}, '停售', false],
])('stock text, and whether the ware can be ordered: %s', (_, ware, settings, state, orders) => {
  const card = { ...water, ...ware }
  expect(stockText(card, settingsWith(settings))).toBe(state)
  expect(canOrder(card, settingsWith(settings))).toBe(orders)
})

// The retail price must be strictly higher to appear: 3 against 2.5 gives ¥3.00, 3 against 3 gives
// nothing.
test.each([
  ['nothing', 0, 2.5, undefined],
  ['the minimum order', 1, 2.5, { text: '起订量12.00', crossed: false }],
  ['the retail price', 2, 2.5, { text: '¥3.00', crossed: true }],
  ['nothing, if the retail price is the same', 2, 3, undefined],
])('shown beside the price: %s', (_, display_type, clientprice, shown) => {
  expect(getNoteBesidePrice({ ...water, clientprice }, settingsWith({ display_type }))).toEqual(
    shown,
  )
})
