/*
 * Checks how a tile's look is merged from its own values, the company's style and the given
 * settings.
 */
import { afterEach, expect, test } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { initWareStyleParam, type WareStyle } from './wareStyle'

// `styledCard` writes to the shared `lxapp`, so the company style would otherwise leak into later
// tests.
afterEach(() => {
  lxapp.system = undefined
})

function styledCard(param: WareStyle, company?: WareStyle) {
  lxapp.system = company && { plq_ware_style: company }
  // No entry of `pictureHeights` yields 80%, so this value shows that the height was left alone.
  const card: WareStyle = { ware_space: 10, ware_scale_value: '80%' }
  initWareStyleParam(card, param)
  return card
}

// In the first case the `lr` layout replaces the company's `32` with `11`, hence 100%. A space of
// 7 is halved and rounded down to 3.
test.each([
  [
    'a list has square pictures',
    { sub_type: 'lr' },
    { ware_scale: '32' },
    { ware_scale_value: '100%', sub_type_value: 'list' },
  ],
  [
    'in other layouts, the company sets the shape of pictures',
    { sub_type: 'r12' },
    { ware_scale: '32' },
    { ware_scale_value: '66.6667%' },
  ],
  ['half of the space between cards goes to each side', {}, { ware_space: 7 }, { ware_space: 3 }],
  ['an unknown picture shape is ignored', {}, { ware_scale: '99' }, { ware_scale_value: '80%' }],
  [
    'without company settings, a card keeps its look',
    { has_buy: true },
    undefined,
    { ware_space: 10, ware_fill_value: 'lx-goods__img--contain', has_buy_value: 'has-btn-1' },
  ],
])('%s', (_, param, company, result) => {
  expect(styledCard(param, company)).toMatchObject(result)
})
