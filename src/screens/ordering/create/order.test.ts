import { expect, test } from 'vitest'
import type { OrderSettle } from '@/server/contract'
import { offeredDeliveryModes, validateOrder, amountToPay } from './order'

test.each([
  ['2,3', ['上门自取', '物流']],
  ['', ['快递']],
  [undefined, ['快递']],
  ['9', ['其他']],
])('the setting "%s" offers %o', (delivery, names) => {
  expect(offeredDeliveryModes({ delivery }).map(({ name }) => name)).toEqual(names)
})

test.each([
  [100, 12, undefined, 112],
  [100, 12, 20, 92],
  [10, 5, 20, 0],
  [0.1, 0.2, undefined, 0.3],
])('goods for %s, freight %s and a coupon of %s come to %s', (goods, freight, off, sumto) => {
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

test.each([
  ['no address', 1, {}, goods([['', 99]]), '请选择收货地址！'],
  ['less of the SKU than is ordered', 1, { id: 1 }, goods([['11', 25]]), SHORT],
  ['as much of the ware as is ordered', 1, { id: 1 }, goods([['', 30]]), undefined],
  ['just what is there, in parts', 1, { id: 1 }, goods([['', 55]], 1, [1.1, 50]), undefined],
  ['goods whose stock of 0 is left out', 1, { id: 1 }, goods([['']]), SHORT],
  ['another SKU that is short', 1, { id: 1 }, goods([['12', 0]]), undefined],
  ['a stock that is not told', 1, { id: 1 }, goods(undefined), undefined],
  ['too little of what is not ticked', 1, { id: 1 }, goods([['', 0]], 0), undefined],
  ['a company that sells beyond its stock', 0, { id: 1 }, goods([['', 0]]), undefined],
])('an order with %s', (_, zero_not_order, address, data, fault) => {
  expect(validateOrder({ zero_not_order }, data, address)).toBe(fault)
})
