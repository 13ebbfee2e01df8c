/*
 * Checks the functions that turn codes into Chinese labels, and the choice of accounts for a
 * payment. The expected results are tied to plain code numbers instead of constants, so these
 * tests also pin the values behind the constants.
 */
import { expect, test } from 'vitest'
import { formatBill, getBillName, getBillPayName, getBillStateName, getCardLogContent } from '..'
import { getBasicName, getModeName, getPayAccountType, getPayModeName } from '..'

// The same state has different names on different bills: 4 is '待出库' on type 10001 but '待发货' on
// 10002. A state that the type doesn't name gives an empty text.
test.each([
  [10001, 3, ''],
  [10001, 4, '待出库'],
  [10002, 4, '待发货'],
  [10003, 1003, ''],
  [10004, 2, '待确认'],
  [10004, 1002, '已确认'],
  [15004, 1002, '已审核'],
  [15004, 1001, ''],
  [16001, 1002, '已审核'],
])('a bill %i in state %i is called "%s"', (billtype, state, name) => {
  expect(getBillStateName(billtype, state)).toBe(name)
})

test('bill types, payment states and payment modes have names', () => {
  expect([15021, '15004', 10004, 16001].map(getBillName)).toEqual(['零售单', '销售单', '', ''])
  expect([getBillPayName(10002, 3), getBillPayName(15004, 3)]).toEqual(['已退款', ''])
  expect([getPayModeName(2, 10006), getPayModeName(2, 15004)]).toEqual(['银行卡', '转账支付'])
  expect([getPayModeName(8), getModeName(8), getModeName(0)]).toEqual([
    '',
    '货到付款',
    '未付款订单',
  ])
})

// The order of a list matters: [103, 101] takes the name of 103. Both 0 and an empty list fall
// back to the general name '科目'.
test.each([
  ['accounts without a type', 309, 0, '科目'],
  ['accounts of several types are named after the first type', 309, [103, 101], '其它收入'],
  ['no accounts', 309, [], '科目'],
  ['classes', 1001, undefined, '分类'],
  ['an unknown type', 9999, undefined, ''],
])('%s', (_, basictype, accounttype, name) => {
  expect(getBasicName(basictype, accounttype)).toBe(name)
})

// `toEqual` also compares the order, so the four money accounts must come first. Any field other
// than 'payment' gets only these four.
test('the type of a bill decides which accounts it can be paid from', () => {
  expect(getPayAccountType(15021, 'payment')).toEqual([100, 101, 114, 115, 107, 113, 126, 127, 128])
  expect(getPayAccountType(15001, 'payment')).toEqual([100, 101, 114, 115, 108])
  expect(getPayAccountType(15001, 'express_account')).toEqual([100, 101, 114, 115])
})

test('formatBill adds the names of all codes', () => {
  const order = formatBill({ billtype: 10001, billstate: 2, createtime: 0 })
  expect(order).toMatchObject({
    billtypename: '订货单',
    billstatename: '待审核',
    invoicetypename: '不需要发票',
    createtime: '',
    showCheck: true,
    showOver: false,
  })
  // State 1004 is no longer below `BILL_STATE_OVER`, which turns `showOver` off.
  expect(formatBill({ billtype: 15004, billstate: 1004 })).toMatchObject({ showOver: false })
})

test('the log of a card describes each action', () => {
  expect(getCardLogContent({ actiontype: 2, sumto: 100, point: 10 })).toBe('充值金额:100 积分:10')
  expect(getCardLogContent({ actiontype: 9 })).toBe('')
})
