/*
 * Checks when an order on the server counts as the one that was sent. A record is made from the
 * goods of a checkout page, and `made` imitates the server's version of the same order. Each case
 * changes one thing in `made` and compares the result with the record and the address.
 */
import { expect, test } from 'vitest'
import type { CustomerBill, OrderSettle } from '@/server/contract'
import { matchesAddress, matchesRecord, orderRecordOf } from './orderRecord'

const line = { prop_value_name: '红', unitname: '', quantity: 2, selected: 1 }
/**
 * The line with quantity 9 is not selected, so `orderRecordOf` leaves it out and the record has
 * two lines.
 */
const ordered = [
  { ware: { name: '红茶', unitname: '瓶' }, props: [line, { ...line, quantity: 9, selected: 0 }] },
  { ware: { name: '绿茶', unitname: '箱' }, props: [{ ...line, quantity: 1 }] },
] as unknown as OrderSettle['data']
const address = { id: 7, linkman: '张三', tel: '139', province: '福建省', address: '东街 1 号' }
const sent = orderRecordOf(ordered, { deliverymode: 0, memo: '', sumto: 12 })

const row = { id: 9, ware: { id: 3, name: '红茶' }, prop_value_name: '红', unitname: '瓶' }
const red = { ...row, quantity: 2, price: 6 }
const green = { ...red, ware: { id: 4, name: '绿茶' }, unitname: '箱', quantity: 1 }
/**
 * The lines are in reverse order, and there are fields that the record lacks, such as `waresumto`.
 * Neither may prevent a match.
 */
const made = {
  ...{ id: 5, billstate: 2, deliverymode: 0, memo: '', billsumto: 12, waresumto: 20 },
  detail: [green, red],
  ...{ receivelinkman: '张三', receivetel: '139', receivecompany: '茶馆', receiveareacode: '35' },
  ...{ receiveprovince: '福建省', receivecity: '', receivecounty: '', receiveaddress: '东街 1 号' },
}

test.each<[what: string, other: object, same: boolean]>([
  ['the same contents, with its lines in another order', {}, true],
  ['another quantity', { detail: [{ ...red, quantity: 3 }, green] }, false],
  ['another unit', { detail: [{ ...red, unitname: '箱' }, green] }, false],
  ['another SKU', { detail: [{ ...red, prop_value_name: '绿' }, green] }, false],
  ['an additional line', { detail: [red, green, green] }, false],
  ['another address', { receiveaddress: '东街 2 号' }, false],
  ['another phone number', { receivetel: '138' }, false],
  ['another way of delivery', { deliverymode: 2 }, false],
  ['a remark', { memo: '放门卫' }, false],
  ['another total', { billsumto: 17 }, false],
])('an order on the server with %s (%o) is taken for the sent one: %s', (_, other, same) => {
  const order = { ...made, ...other } as unknown as CustomerBill
  expect(matchesRecord(order, sent) && matchesAddress(order, address)).toBe(same)
})
