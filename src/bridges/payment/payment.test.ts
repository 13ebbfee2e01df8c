import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { isApp, isWXMini, isWXWeb, setCookie } from '@/core/comDriver'
import { EVENT_CHECK_USER_AFTER } from '@/core/constants'
import { Event } from '@/core/event'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { leaveFor } from '@/core/platform/leaveFor'
import { dropQuestion, isOnTop, type Command, type Form } from '@/framework'
import {
  addressToIdentifyUser,
  bandWeiXin,
  getBillData,
  kvsPayOrder,
  kvsThirdPayOrder,
} from '@/server'
import { replaceOpenPayment, payGatherBill } from '.'
import { storeOpenPayment, markMaybePaid } from './openPayment'

vi.mock('@/core/platform/leaveFor')
vi.mock('@/server')
vi.mock('@/framework', () => ({ dropQuestion: vi.fn(), isOnTop: vi.fn(), noteChange: vi.fn() }))
vi.mock('@/core/comDriver', async (original) => ({
  ...(await original<object>()),
  isWXMini: vi.fn(),
  isWXWeb: vi.fn(),
  isApp: vi.fn(),
}))
const sdk = { miniProgram: { navigateTo: vi.fn() }, chooseWXPay: vi.fn() }
vi.mock('../weixinSignature', () => ({ getWXThirdSign: async () => sdk }))

const [OPEN, FAILED, PAID] = [2, 1001, 1002]
const openWindow = vi.fn()
const raised = vi.fn()
const create = vi.fn()
const paid = vi.fn()
const form = {
  isOpen: true,
  load: vi.fn((run: () => Promise<unknown>) => run()),
  submit: vi.fn(),
  sendOnce: async ({ send }: Command<number>) => ({ outcome: 'done', result: await send() }),
  showTip: vi.fn(),
  askDuringCommand: vi.fn(),
  trueClose: vi.fn(() => vi.mocked(isOnTop).mockReturnValue(false)),
}

/** Each test has a customer and payment bills of its own: what is open outlives its page. */
let id = 0
const made = () => create.mock.settledResults.map(({ value }) => value as number)

const pay = (more = {}, page = form) =>
  payGatherBill(page as unknown as Form, {
    ...{ purpose: 'order5', order_id: 5, accounttype: 114, sumto: 9.5, event: 4, create, paid },
    ...more,
  })

/** The states that the server tells one after the other, the last of them for good. */
function states(...list: number[]) {
  const next = () => (list.length > 1 ? list.shift() : list[0])
  vi.mocked(getBillData).mockImplementation(async () => ({ billstate: next() }) as never)
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  localStorage.clear()
  setCookie('token', 'secret')
  lxapp.event = new Event()
  lxapp.event.add('test', (event) => raised(event))
  Object.assign(lxapp, { tenant_app: { id: 57 }, operator: { id: ++id, wx_open_id: 'me' } })
  vi.stubGlobal('container', { openWindow })
  vi.stubGlobal('wx', sdk)
  create.mockImplementation(async () => ++id)
  vi.mocked(isOnTop).mockReturnValue(true)
  form.load.mockImplementation((run) => run())
  form.trueClose.mockImplementation(() => vi.mocked(isOnTop).mockReturnValue(false))
  vi.mocked(kvsPayOrder).mockResolvedValue({ mweb_url: 'https://pay.example/h5?id=1' })
  const signed = { timeStamp: '17', nonceStr: 'n', package: 'p', paySign: 's' }
  vi.mocked(kvsThirdPayOrder).mockResolvedValue(signed)
  sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:cancel' }))
})
afterEach(() => vi.unstubAllGlobals())

const roads = { mini: isWXMini, weixin: isWXWeb, app: isApp }
const on = (road: keyof typeof roads) => vi.mocked(roads[road]).mockReturnValue(true)
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test.each<[keyof typeof roads, string, number[], boolean, string[], number]>([
  ['mini', 'paid after a while', [OPEN, PAID], true, ['支付成功'], 1],
  ['mini', 'failed', [FAILED], true, ['支付失败'], 0],
  ['weixin', 'paid', [PAID], true, ['支付成功'], 1],
  ['weixin', 'paid a little later', [OPEN, OPEN, PAID], true, ['支付成功'], 1],
  ['app', 'paid', [PAID], true, ['支付成功'], 1],
  ['app', 'failed', [FAILED], true, ['支付失败'], 0],
  ['app', 'paid after the page has closed', [OPEN, PAID], true, ['支付成功'], 0],
  ['app', 'said not to be paid', [PAID], false, [], 0],
])('in %s, a payment that is %s', async (road, _, told, yes, tips, done) => {
  on(road)
  states(...told)
  form.askDuringCommand.mockResolvedValue(yes)
  await pay()
  await wait(10)
  expect(form.showTip.mock.calls.flat()).toEqual(tips)
  expect(form.trueClose).toHaveBeenCalledOnce()
  expect(raised).toHaveBeenLastCalledWith(4)
  expect(paid).toHaveBeenCalledTimes(done)
})

test('in weixin, who pays is made known first where the start has missed that', async () => {
  on('weixin')
  states(PAID)
  lxapp.operator!.wx_open_id = undefined
  vi.mocked(bandWeiXin).mockImplementation(async () => void (lxapp.operator!.wx_open_id = 'me'))
  await pay()
  expect(kvsThirdPayOrder).toHaveBeenCalledWith(expect.objectContaining({ openid: 'me' }))
})

test.each([
  ['offers to open anew where that may help', 'https://client.example/?wx_app_id=wx1', 1, []],
  ['says so where not', undefined, 0, ['微信openid不存在，不能支付！']],
])('in weixin, who is not known pays nothing: the client %s', async (_, address, times, tips) => {
  on('weixin')
  lxapp.operator!.wx_open_id = undefined
  vi.mocked(addressToIdentifyUser).mockReturnValue(address)
  form.askDuringCommand.mockResolvedValue(true)
  await pay()
  expect(vi.mocked(leaveFor).mock.calls).toEqual(Array(times).fill([address]))
  expect(form.showTip.mock.calls.flat()).toEqual(tips)
  expect(kvsThirdPayOrder).not.toHaveBeenCalled()
})

const offer = '微信支付失败！是否重新打开页面后再试？'
test.each([
  ['rejects and reopening may help', 'fail, no permission', 'https://client.example/', true, offer],
  ['rejects and reopening does not help', 'fail', undefined, true, '微信支付失败！'],
  ['rejects after the page was left', 'fail', undefined, false, undefined],
  ['reports as cancelled', 'cancel', 'https://client.example/', true, undefined],
])('a payment that WeChat %s', async (_, outcome, address, isSeen, message) => {
  on('weixin')
  states(OPEN)
  vi.mocked(isOnTop).mockReturnValue(isSeen)
  vi.mocked(addressToIdentifyUser).mockReturnValue(address)
  form.submit.mockImplementation((run) => run())
  sdk.chooseWXPay.mockImplementation(({ complete }) =>
    complete({ errMsg: `chooseWXPay:${outcome}` }),
  )
  await pay()
  const told = [...form.showTip.mock.calls, ...form.askDuringCommand.mock.calls]
  expect(told).toEqual(message ? [[message]] : [])
})

test('each road is given what it needs', async () => {
  states(OPEN)
  on('app')
  await pay()
  expect(kvsPayOrder).toHaveBeenCalledWith({ type: 0, billid: made()[0], sumto: 9.5 })
  expect(openWindow).toHaveBeenCalledWith('page1', 'https://pay.example/h5?id=1', undefined)
  on('weixin')
  await pay()
  const order = { type: 0, billid: made()[1], sumto: 9.5, openid: 'me' }
  expect(kvsThirdPayOrder).toHaveBeenCalledWith(order)
  on('mini')
  await pay({ purpose: 'balance', order_id: undefined })
  const [{ url }] = sdk.miniProgram.navigateTo.mock.calls[0] as [{ url: string }]
  const [page, param] = url.split('?param=')
  expect(page).toBe('/pages/wxPay/wxPay')
  expect(JSON.parse(decodeURIComponent(param))).toEqual({
    token: 'secret',
    gatherbillid: made()[2],
    sumto: 9.5,
  })
})

test('a plain browser says where one can pay, and makes nothing', async () => {
  await pay()
  expect(form.showTip).toHaveBeenCalledWith('请在微信或手机应用中支付！')
  expect(create).not.toHaveBeenCalled()
})

test.each(['http://pay.example/', 'javascript:alert(1)', undefined])(
  'the page %s is not opened',
  async (url) => {
    on('app')
    vi.mocked(kvsPayOrder).mockResolvedValue({ url })
    await expect(pay({ accounttype: 115 })).rejects.toThrow('支付页面无法打开！')
    expect(openWindow).not.toHaveBeenCalled()
  },
)

test('what WeChat has taken the money for holds its page until the server has heard of it', async () => {
  on('weixin')
  states(OPEN)
  sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:ok' }))
  await pay()
  const [held, words] = form.submit.mock.lastCall as [() => Promise<unknown>, string]
  const ended = vi.fn()
  void held().then(ended)
  await wait(6)
  expect([words, ended.mock.calls.length]).toEqual(['支付中...', 0])
  states(PAID)
  await wait(2)
  expect(ended).toHaveBeenCalled()
  expect(form.showTip.mock.calls).toEqual([['支付成功']])
})

test('where the server does not hear of it for long, that is told and the page is free', async () => {
  on('weixin')
  states(OPEN)
  sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:ok' }))
  await pay()
  const [held] = form.submit.mock.lastCall as [() => Promise<unknown>]
  const ended = held()
  await wait(30)
  await ended
  expect(form.showTip.mock.lastCall).toEqual(['微信已付款，商家尚未到账，请稍后查看！'])
})

test.each(['mini', 'weixin', 'app'] as const)(
  'in %s, what may have been paid is paid again only if the customer says so',
  async (road) => {
    on(road)
    states(OPEN)
    sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:ok' }))
    const again = vi.fn(async () => false)
    const ask = (question: string) => question === '支付成功？' || again()
    form.askDuringCommand.mockImplementation(ask)
    await pay()
    await pay()
    expect([again.mock.calls.length, create.mock.calls.length]).toEqual([1, 1])
    again.mockResolvedValue(true)
    await pay()
    expect(create).toHaveBeenCalledTimes(2)
    // It ends while that is asked.
    again.mockImplementation(async () => {
      states(PAID)
      await wait(3)
      return true
    })
    await pay()
    expect(create).toHaveBeenCalledTimes(2)
  },
)

test('whether to pay anew is no question any more once it was paid, on whatever page', async () => {
  on('mini')
  states(OPEN)
  await pay()
  const asked = new Promise<boolean>((answer) =>
    vi.mocked(dropQuestion).mockImplementation(() => answer(false)),
  )
  const next = { ...form, askDuringCommand: vi.fn(() => asked) }
  vi.mocked(isOnTop).mockImplementation((page) => page === next)
  const again = pay({}, next)
  await wait(1)
  states(PAID)
  await wait(3)
  await again
  expect(create).toHaveBeenCalledOnce()
})

test('what may have been paid before the page was loaded anew is told once it was', async () => {
  on('mini')
  states(OPEN)
  const payment = { purpose: 'order5', billid: ++id, event: 4, form: form as unknown as Form }
  storeOpenPayment(payment.purpose, payment.billid)
  markMaybePaid(payment)
  form.askDuringCommand.mockResolvedValue(false)
  await pay()
  states(PAID)
  await wait(3)
  expect(form.showTip.mock.calls).toEqual([['支付成功']])
  expect(create).not.toHaveBeenCalled()
})

test('a first payment sheet that is closed tells nothing of the second one', async () => {
  on('weixin')
  states(OPEN)
  const close: (() => void)[] = []
  sdk.chooseWXPay.mockImplementation(({ complete }) => {
    close.push(() => complete({ errMsg: 'chooseWXPay:cancel' }))
  })
  form.askDuringCommand.mockResolvedValue(true)
  await pay()
  await pay()
  close[0]()
  await pay()
  expect(form.askDuringCommand).toHaveBeenCalledTimes(2)
})

test('a payment is asked after again where the first answer never comes', async () => {
  on('mini')
  states(PAID)
  vi.mocked(getBillData).mockReturnValueOnce(new Promise(() => {}))
  await pay()
  await wait(15)
  expect(form.showTip.mock.calls).toEqual([['支付成功']])
})

test('what was paid after all is told as the last payment, whatever is to be paid now', async () => {
  on('app')
  form.askDuringCommand.mockResolvedValue(false)
  await pay()
  states(PAID)
  await pay({ sumto: 20 })
  expect(form.showTip.mock.calls).toEqual([['上次支付已成功！']])
  expect(create).toHaveBeenCalledOnce()
  expect(paid).not.toHaveBeenCalled()
  await pay()
  expect(create).toHaveBeenCalledTimes(2)
})

test('without word of the payment before nothing new is made; one that is gone is no hindrance', async () => {
  on('app')
  await pay()
  vi.mocked(getBillData).mockRejectedValue(new NoAnswer('网络连接失败'))
  await expect(pay()).rejects.toThrow('网络连接失败')
  expect(create).toHaveBeenCalledOnce()
  vi.mocked(getBillData).mockRejectedValue(new Error('单据不存在！'))
  await pay()
  expect(create).toHaveBeenCalledTimes(2)
})

const lost = new NoAnswer('网络连接失败')
const refused = new Error('余额支付不能大于余额！')

test.each<[string, unknown, number, string[]]>([
  ['the same was paid in another way', undefined, FAILED, []],
  ['the same was paid in another way, without an answer', lost, FAILED, []],
  ['another payment was refused', refused, FAILED, ['支付失败']],
  ['the same was paid in another way', undefined, PAID, ['上次支付已成功！']],
])(
  'of a payment left open, after %s (%s), state %s is told as %s',
  async (_, fault, state, tips) => {
    on('weixin')
    states(OPEN)
    await pay()
    const run = () => (fault ? Promise.reject(fault) : Promise.resolve())
    const payable = { purpose: 'order5', event: 4 }
    await replaceOpenPayment(form as unknown as Form, payable, run).catch(() => {})
    states(state)
    await wait(10)
    expect(form.showTip.mock.calls.flat()).toEqual(tips)
    expect(paid).not.toHaveBeenCalled()
  },
)

test('a payment that was ended by another has not failed, though a third was refused meanwhile', async () => {
  on('weixin')
  states(OPEN)
  await pay()
  const end = (run: () => Promise<unknown>) =>
    replaceOpenPayment(form as unknown as Form, { purpose: 'order5', event: 4 }, run)
  await end(async () => {})
  await end(() => Promise.reject(refused)).catch(() => {})
  states(FAILED)
  await wait(10)
  expect(form.showTip).not.toHaveBeenCalled()
})

test('of two online payments of one thing the earlier is told only if it was paid, and leaves the later open', async () => {
  on('weixin')
  states(OPEN)
  await pay()
  await pay()
  const [earlier] = made()
  const state = (billid: number) => (billid === earlier ? PAID : OPEN)
  vi.mocked(getBillData).mockImplementation(
    async (billid) => ({ billstate: state(billid) }) as never,
  )
  await wait(3)
  expect(form.showTip.mock.calls.flat()).toEqual(['上次支付已成功！'])
  states(PAID)
  await wait(3)
  expect(form.showTip.mock.calls.flat()).toEqual(['上次支付已成功！', '支付成功'])
})

test('a payment that is made after its page was left hides none that was begun since', async () => {
  on('weixin')
  states(OPEN)
  let arrive = (_billid: number) => {}
  create.mockReturnValueOnce(new Promise<number>((resolve) => (arrive = resolve)))
  const left = pay({}, { ...form, isOpen: false })
  await pay()
  arrive(++id)
  await left
  states(PAID)
  await wait(3)
  expect(form.showTip.mock.calls.flat()).toEqual(['支付成功'])
})

test('who has signed out is told of a payment when they are back, and nobody else is', async () => {
  on('mini')
  states(OPEN)
  await pay()
  const payer = lxapp.operator
  const signIn = async (operator: typeof payer) => {
    lxapp.operator = operator
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  }
  await signIn({ id: ++id })
  states(PAID)
  vi.mocked(getBillData).mockClear()
  await wait(6)
  expect(getBillData).not.toHaveBeenCalled()
  await signIn(payer)
  await wait(0)
  expect(form.showTip.mock.calls.flat()).toEqual(['支付成功'])
})

test('who has gone on to another page reads how it ended, and stays there', async () => {
  on('mini')
  states(OPEN, PAID)
  await pay()
  vi.mocked(isOnTop).mockReturnValue(false)
  await wait(6)
  expect(form.showTip).toHaveBeenCalledWith('支付成功')
  expect(raised).toHaveBeenCalledWith(4)
  expect([form.trueClose, paid].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
})
