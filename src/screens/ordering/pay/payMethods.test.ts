/*
 * Checks which payment methods are offered, which one is selected at first, and the messages for
 * invalid amounts.
 */
import { expect, test } from 'vitest'
import { validatePayment, defaultPayMode, offeredPayMethods } from './payMethods'

/**
 * The switches come as numbers or strings; both forms must count as on.
 */
const all = { pay_wxpay_open: 1, pay_alipay_open: '1', pay_debt_open: 1, pay_cash_open: 1 }

// The balance (mode 1) is offered in every case, but is the default only if it is above 0. If
// nothing else is left, the default is 0.
test.each([
  ['all methods', all, false, 0, [1, 3, 4, 7, 8], 3],
  ['all methods, and the customer has a balance', all, false, 5, [1, 3, 4, 7, 8], 1],
  ['all methods, inside WeChat', all, true, 0, [1, 3, 7, 8], 3],
  ['only Alipay, inside WeChat', { pay_alipay_open: 1 }, true, 0, [1], 0],
  ['only cash on delivery', { pay_cash_open: 1, pay_debt_open: '0' }, false, 0, [1, 8], 8],
  ['only the balance', {}, false, 0.01, [1], 1],
])('offered methods and the default one: %s', (_, system, inWeiXin, balance, modes, first) => {
  const offered = offeredPayMethods(system, inWeiXin)
  expect(offered.map(({ mode }) => mode)).toEqual(modes)
  expect(defaultPayMode(offered, balance)).toBe(first)
})

/**
 * Relies on the order of the offered methods: balance first, WeChat second.
 */
const [balance, weixin] = offeredPayMethods(all, false)
// Due amount and balance are both 50, so 60 from the balance shows that the balance is checked
// before the due amount.
test.each([
  ['the full amount from a balance that is just enough', 50, balance, undefined],
  ['more than the balance', 60, balance, '余额支付不能大于余额！'],
  ['more than is due', 60, weixin, '付款金额不能大于订单金额！'],
  ['nothing', 0, weixin, '付款金额必须大于零！'],
  ['a negative amount', -1, undefined, '付款金额必须大于零！'],
  ['fractions of a cent', 1.005, weixin, '付款金额最多两位小数！'],
])('the input error when paying %s', (_, sumto, way, message) =>
  expect(validatePayment(sumto, 50, 50, way)).toBe(message),
)
