/*
 * Checks the calls to the phone's native modules for paying and signing in, and the Base64
 * helpers. A global `container` with simulated modules takes the place of the app. Results are
 * read from two shared mocks, one for success and one for error messages.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { wxDecode, wxEncode } from './base64'
import { pay } from './pay'
import { thirdLogin } from './thirdLogin'

const [cb, error] = [vi.fn(), vi.fn()]
beforeEach(() => {
  cb.mockReset()
  error.mockReset()
  // The same mock catches errors shown through `lxapp` and those that `pay` reports to its
  // callback.
  lxapp.showError = error
})
afterEach(() => vi.unstubAllGlobals())

/**
 * A name that is not in `modules` gives undefined, like a module that the app lacks.
 */
const inContainer = (modules: Record<string, object>) =>
  vi.stubGlobal('container', { module: (name: string) => modules[name] })
const answers = (answer: object) => vi.fn().mockResolvedValue(answer)

const order = { app_id: 'app', mch_id: 'shop', notify_url: 'https://s', sign: 'x' }

test('WeChat Pay gets the amount in cents and the data that the server has signed', async () => {
  const wxPay = { config: answers({ status: true }), pay: answers({ status: true }) }
  inContainer({ wxPay })
  // The price is a string on purpose. 19.99 × 100 is slightly below 1999 in floating point, so the
  // amount must be rounded and not cut off.
  await pay(0, 'T1', '19.99', 1, order, cb, error)
  expect(wxPay.config).toHaveBeenCalledWith({
    apiKey: 'app',
    mchId: 'shop',
    notifyUrl: 'https://s',
  })
  // `app_id`, `mch_id` and `notify_url` went to `config`, so `sign` is all that remains of the
  // order here.
  expect(wxPay.pay.mock.calls).toEqual([
    [{ sign: 'x', description: '支付', totalFee: 1999, tradeNo: 'T1', feeType: 'CNY' }],
  ])
  expect(cb.mock.calls).toEqual([['T1']])

  // When `config` fails, its response is reported and `wxPay.pay` is not called, so the count
  // below stays at 1 from the first payment.
  wxPay.config.mockResolvedValue({ status: false, code: 3 })
  await pay(0, 'T1', 1, 1, order, cb, error)
  expect(error).toHaveBeenCalledWith('支付失败,错误码:3')
  expect(wxPay.pay).toHaveBeenCalledTimes(1)
})

// The last two columns count calls of the success and error callbacks. In the third case no branch
// of `pay` matches, so neither is called even with code 9000.
test.each([
  ['paid', 0, 9000, 1, 0],
  ['cancelled', 0, 6001, 0, 1],
  ['an order that is not signed by the server', 1, 9000, 0, 0],
])('Alipay, %s', async (_, scheme, code, paid, failed) => {
  inContainer({ aliPayPlus: { payOrder: answers({ code }) } })
  await pay(1, 'T1', 1, scheme, 'order', cb, error)
  expect([cb.mock.calls.length, error.mock.calls.length]).toEqual([paid, failed])
})

test.each([
  ['WeChat', 3, {}, [['wx-id']], []],
  ['WeChat refused', 3, { auth: answers({ status: false }) }, [], [['登录失败']]],
  ['WeChat missing', 3, { isInstalled: answers({ installed: false }) }, [], [['您没有安装微信']]],
  ['QQ', 2, {}, [['qq-id']], []],
  ['a password', 1, {}, [], []],
])('signing in with %s', async (_, kind, other, told, shown) => {
  // Each case starts from a WeChat module that works, and `other`, spread last, replaces one of
  // its functions.
  const wx = {
    isInstalled: answers({ installed: true }),
    auth: answers({ status: true, code: 'c' }),
    getToken: answers({ status: true, openId: 'wx-id' }),
    ...other,
  }
  const QQPlus = {
    installed: answers({ status: true }),
    login: answers({ status: true, openId: 'qq-id' }),
  }
  inContainer({ wx, QQPlus })
  await thirdLogin(kind, cb)
  expect([cb.mock.calls, error.mock.calls]).toEqual([told, shown])
})

test('a text can be encoded and decoded, even with line breaks in the code', () => {
  const code = wxEncode('快速开单 ok')
  expect(code).toBe('5b+r6YCf5byA5Y2VIG9r')
  // The break falls after 7 characters, inside a group of four, so decoding works only if the line
  // break and the space are removed first.
  expect(wxDecode(`${code.slice(0, 7)}\r\n ${code.slice(7)}`)).toBe('快速开单 ok')
})
