/*
 * Checks the calculations and input checks behind creating an order: the delivery modes offered by
 * a setting, the amount to pay, and the first error that stops an order. `goods` builds a cart
 * with one ware and one line, whose stock and quantities the cases vary.
 */
import { expect, test } from 'vitest'
import type { OrderSettle } from '@/server/contract'
import { offeredDeliveryModes, validateOrder, amountToPay } from './order'

// An empty or absent setting still splits into one empty part, which becomes mode 0. A mode
// without a name is shown as 其他.
test.each([
  ['2,3', ['上门自取', '物流']],
  ['', ['快递']],
  [undefined, ['快递']],
  ['9', ['其他']],
])('the setting "%s" offers the delivery modes %o', (delivery, names) => {
  expect(offeredDeliveryModes({ delivery }).map(({ name }) => name)).toEqual(names)
})

// 10 + 5 - 20 would be -5 and is raised to 0. Unrounded, 0.1 + 0.2 would be 0.30000000000000004.
test.each([
  [100, 12, undefined, 112],
  [100, 12, 20, 92],
  [10, 5, 20, 0],
  [0.1, 0.2, undefined, 0.3],
])('goods for %s, freight %s and a coupon of %s cost %s', (goods, freight, off, sumto) => {
  expect(amountToPay(goods, freight, off ? { sumto: off } : undefined)).toBe(sumto)
})

const goods = (
  stock: [key: string, value?: number][] | undefined,
  selected = 1,
  [quantity, unitrate] = [3, 10],
) =>
  [
    {
      ware: {
        name: '红茶',
        stockquantity: stock?.map(([prop_value_id, value]) => ({ prop_value_id, value })),
      },
      props: [{ prop_value_id: '11', quantity, unitrate, selected }],
    },
  ] as unknown as OrderSettle['data']

const SHORT = '商品【红茶】库存数量不足，不能下单！'

// By default, 3 units of 10 need 30 in stock: 25 is too little, exactly 30 is enough. 1.1 × 50
// gives 55.00000000000001 unless rounded. An entry for SKU 12 says nothing about SKU 11, so that
// stock counts as unknown.
test.each([
  ['no address', 1, {}, goods([['', 99]]), '请选择收货地址！'],
  ['too little stock of the SKU', 1, { id: 1 }, goods([['11', 25]]), SHORT],
  ['just enough stock of the ware', 1, { id: 1 }, goods([['', 30]]), undefined],
  [
    'just enough stock, despite rounding errors',
    1,
    { id: 1 },
    goods([['', 55]], 1, [1.1, 50]),
    undefined,
  ],
  ['a stock of 0 that the server omits', 1, { id: 1 }, goods([['']]), SHORT],
  ['too little stock of another SKU', 1, { id: 1 }, goods([['12', 0]]), undefined],
  ['unknown stock', 1, { id: 1 }, goods(undefined), undefined],
  ['too little stock of an unticked ware', 1, { id: 1 }, goods([['', 0]], 0), undefined],
  ['no stock, if the company allows that', 0, { id: 1 }, goods([['', 0]]), undefined],
])('the input error of an order with %s', (_, zero_not_order, address, data, message) => {
  expect(validateOrder({ zero_not_order }, data, address)).toBe(message)
})
