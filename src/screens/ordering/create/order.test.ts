import { expect, test } from 'vitest'
import { tells } from '@/core/says'
import type { CustomerBill, OrderSettle } from '@/server/contract'
import { deliveryWays, faultOf, recordOf, toPay } from './order'

test.each([
  ['2,3', ['上门自取', '物流']],
  ['', ['快递']],
  [undefined, ['快递']],
  ['9', ['其他']],
])('the setting "%s" offers %o', (delivery, names) => {
  expect(deliveryWays({ delivery }).map(({ name }) => name)).toEqual(names)
})

test.each([
  [100, 12, undefined, 112],
  [100, 12, 20, 92],
  [10, 5, 20, 0],
  [0.1, 0.2, undefined, 0.3],
])('goods for %s, freight %s and a coupon of %s come to %s', (goods, freight, off, sumto) => {
  expect(toPay(goods, freight, off ? { sumto: off } : undefined)).toBe(sumto)
})

const goods = (stock: [key: string, value: number][] | undefined, selected = 1) =>
  [
    {
      ware: {
        name: '红茶',
        stockquantity: stock?.map(([prop_value_id, value]) => ({ prop_value_id, value })),
      },
      props: [{ prop_value_id: '11', quantity: 3, unitrate: 10, selected }],
    },
  ] as unknown as OrderSettle['data']

const SHORT = '商品【红茶】库存数量不足，不能下单！'

test.each([
  ['no address', 1, {}, goods([['', 99]]), '请选择收货地址！'],
  ['less of the SKU than is ordered', 1, { id: 1 }, goods([['11', 25]]), SHORT],
  ['as much of the ware as is ordered', 1, { id: 1 }, goods([['', 30]]), undefined],
  ['another SKU that is short', 1, { id: 1 }, goods([['12', 0]]), undefined],
  ['a stock that is not told', 1, { id: 1 }, goods(undefined), undefined],
  ['too little of what is not ticked', 1, { id: 1 }, goods([['', 0]], 0), undefined],
  ['a company that sells beyond its stock', 0, { id: 1 }, goods([['', 0]]), undefined],
])('an order with %s', (_, zero_not_order, address, data, fault) => {
  expect(faultOf({ zero_not_order }, data, address)).toBe(fault)
})

const line = { prop_value_name: '红', unitname: '', quantity: 2, selected: 1 }
const ordered = [
  { ware: { name: '红茶', unitname: '瓶' }, props: [line, { ...line, quantity: 9, selected: 0 }] },
] as unknown as OrderSettle['data']
const address = { id: 7, linkman: '张三', tel: '139', province: '福建省', address: '东街 1 号' }
const sent = recordOf(ordered, address, { deliverymode: 0, memo: '', sumto: 12 })

const row = { id: 9, ware: { id: 3, name: '红茶' }, prop_value_name: '红', unitname: '瓶' }
const detail = [{ ...row, quantity: 2, price: 6 }]
const made = {
  ...{ id: 5, billstate: 2, deliverymode: 0, memo: '', billsumto: 12, waresumto: 20, detail },
  ...{ receivelinkman: '张三', receivetel: '139', receivecompany: '茶馆', receiveareacode: '35' },
  ...{ receiveprovince: '福建省', receivecity: '', receivecounty: '', receiveaddress: '东街 1 号' },
}

test.each<[what: string, other: object, same: boolean]>([
  ['all that was sent', {}, true],
  ['another quantity', { detail: [{ ...detail[0], quantity: 3 }] }, false],
  ['another unit', { detail: [{ ...detail[0], unitname: '箱' }] }, false],
  ['another SKU', { detail: [{ ...detail[0], prop_value_name: '绿' }] }, false],
  ['a ware more', { detail: [...detail, ...detail] }, false],
  ['another place', { receiveaddress: '东街 2 号' }, false],
  ['another phone number', { receivetel: '138' }, false],
  ['another way of delivery', { deliverymode: 2 }, false],
  ['a remark', { memo: '放门卫' }, false],
  ['another total', { billsumto: 17 }, false],
])('an order that says %s is found: %o', (_, other, same) => {
  expect(tells({ ...made, ...other } as unknown as CustomerBill, sent)).toBe(same)
})
