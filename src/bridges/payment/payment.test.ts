/*
 * Runs online payments from the first tap to the final message, with the server, the page and
 * WeChat replaced by mocks. A test picks an environment with `on`, sets the bill states that the
 * server reports with `states`, starts a payment with `pay` and moves the fake clock with `wait`.
 * It then checks the messages, the created bills and the raised events. Pending ids, marks and
 * watches come from the real `pendingPayment` module, so several payments within one test affect
 * each other as they would in the client.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { isApp, isWXMini, isWXWeb, setCookie } from '@/core/comDriver'
import { EVENT_CHECK_USER_AFTER } from '@/core/constants'
import { Event } from '@/core/event'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { navigateTo } from '@/core/platform/navigateTo'
import { dropQuestion, isOnTop, type Command, type Form } from '@/framework'
import { urlToIdentifyUser, bandWeiXin, getBillData, kvsPayOrder, kvsThirdPayOrder } from '@/server'
import { replacePendingPayment, payGatherBill } from '.'
import { storePendingPaymentId, markAsPossiblyPaid } from './pendingPayment'

vi.mock('@/core/platform/navigateTo')
vi.mock('@/server')
// `pendingPayment` and `payMethods` need just these three functions from the framework at run
// time, as their other imports from it are types. Another function that they start to use must be
// added here, because Vitest throws when a mock lacks an export.
vi.mock('@/framework', () => ({ dropQuestion: vi.fn(), isOnTop: vi.fn(), markAsChanged: vi.fn() }))
// Cookies and `sleep` stay real. Without a call of `on`, the three checks return undefined, which
// makes `findPayMethod` treat the environment as a plain browser.
vi.mock('@/core/comDriver', async (original) => ({
  ...(await original<object>()),
  isWXMini: vi.fn(),
  isWXWeb: vi.fn(),
  isApp: vi.fn(),
}))
const sdk = { miniProgram: { navigateTo: vi.fn() }, chooseWXPay: vi.fn() }
// Vitest moves this call above the declaration of `sdk`. That works because `sdk` is read when
// `getWXThirdSign` runs, not when the mock is set up.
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
  // Runs the command at once and reports 'done', so the outcomes 'late' and 'unsure' of `payOnce`
  // do not occur with this page.
  sendOnce: async ({ send }: Command<number>) => ({ outcome: 'done', result: await send() }),
  showTip: vi.fn(),
  askDuringCommand: vi.fn(),
  trueClose: vi.fn(() => vi.mocked(isOnTop).mockReturnValue(false)),
}

/** Each test uses new ids for its customer and payment bills, because open payments stay in memory after a test. */
let id = 0
/**
 * The ids of the payment bills created in the current test, in the order of creation.
 */
const made = () => create.mock.settledResults.map(({ value }) => value as number)

const pay = (more = {}, page = form) =>
  payGatherBill(page as unknown as Form, {
    ...{ purpose: 'order5', order_id: 5, accounttype: 114, sumto: 9.5, event: 4, create, paid },
    ...more,
  })

/** The server returns these states one after the other, and from then on the last one. */
function states(...list: number[]) {
  // The last state is not removed. With `states(OPEN, PAID)`, the first request gets 2 and each
  // later one gets 1002. Another call of `states` replaces the whole list.
  const next = () => (list.length > 1 ? list.shift() : list[0])
  vi.mocked(getBillData).mockImplementation(async () => ({ billstate: next() }) as never)
}

beforeEach(() => {
  vi.useFakeTimers()
  // Must come before the mocks are set up below, because it discards their behaviour. Depending on
  // the Vitest version, this includes the functions passed to `vi.fn`, so `load` and `trueClose`
  // get theirs again.
  vi.resetAllMocks()
  localStorage.clear()
  setCookie('token', 'secret')
  lxapp.event = new Event()
  lxapp.event.add('test', (event) => raised(event))
  // With a new customer, a watch left over from an earlier test pauses in `waitUntilSignedIn` and
  // does not use up the states of this test.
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
  // By default the customer closes the payment sheet. This removes the mark that the bill may be
  // paid, so a second payment starts without a question, but the bill is still watched.
  sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:cancel' }))
})
afterEach(() => vi.unstubAllGlobals())

const roads = { mini: isWXMini, weixin: isWXWeb, app: isApp }
/**
 * Environments add up within a test. `findPayMethod` checks the mini program first, then WeChat,
 * then the app, so a test that uses several must turn them on in the reverse order.
 */
const on = (road: keyof typeof roads) => vi.mocked(roads[road]).mockReturnValue(true)
/**
 * The async variant also lets promises settle between timers, so even `wait(0)` completes pending
 * responses.
 */
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

// The columns are environment, name, server states, the customer's answer in the app, messages,
// and calls of `paid`. In "paid after the page has closed", the check after the answer gets OPEN,
// so the page closes. The watch then gets PAID and shows the message, but `paid` is not called
// because the page is no longer on top.
test.each<[keyof typeof roads, string, number[], boolean, string[], number]>([
  ['mini', 'paid after a while', [OPEN, PAID], true, ['支付成功'], 1],
  ['mini', 'failed', [FAILED], true, ['支付失败'], 0],
  ['weixin', 'paid', [PAID], true, ['支付成功'], 1],
  ['weixin', 'paid a little later', [OPEN, OPEN, PAID], true, ['支付成功'], 1],
  ['app', 'paid', [PAID], true, ['支付成功'], 1],
  ['app', 'failed', [FAILED], true, ['支付失败'], 0],
  ['app', 'paid after the page has closed', [OPEN, PAID], true, ['支付成功'], 0],
  ['app', 'not paid according to the customer', [PAID], false, [], 0],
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

test('in weixin, the identity of the customer is loaded before the payment if it is missing', async () => {
  on('weixin')
  states(PAID)
  lxapp.operator!.wx_open_id = undefined
  // The identity appears only while `bandWeiXin` runs, so the test fails if `payInWeiXin` reads it
  // earlier.
  vi.mocked(bandWeiXin).mockImplementation(async () => void (lxapp.operator!.wx_open_id = 'me'))
  await pay()
  expect(kvsThirdPayOrder).toHaveBeenCalledWith(expect.objectContaining({ openid: 'me' }))
})

test.each([
  ['offers to reopen the page if that can help', 'https://client.example/?wx_app_id=wx1', 1, []],
  ['only shows a message otherwise', undefined, 0, ['微信openid不存在，不能支付！']],
])(
  'in weixin, a customer without a known identity cannot pay: the client %s',
  async (_, address, times, tips) => {
    on('weixin')
    lxapp.operator!.wx_open_id = undefined
    vi.mocked(urlToIdentifyUser).mockReturnValue(address)
    form.askDuringCommand.mockResolvedValue(true)
    await pay()
    // One expected call if there is an address, none otherwise.
    expect(vi.mocked(navigateTo).mock.calls).toEqual(Array(times).fill([address]))
    expect(form.showTip.mock.calls.flat()).toEqual(tips)
    expect(kvsThirdPayOrder).not.toHaveBeenCalled()
  },
)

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
  vi.mocked(urlToIdentifyUser).mockReturnValue(address)
  // `offerToIdentifyCustomer` runs inside `form.submit`, which does nothing by default in these
  // tests.
  form.submit.mockImplementation((run) => run())
  sdk.chooseWXPay.mockImplementation(({ complete }) =>
    complete({ errMsg: `chooseWXPay:${outcome}` }),
  )
  await pay()
  // The fault appears either as a plain message or as part of the question, so both are collected.
  const told = [...form.showTip.mock.calls, ...form.askDuringCommand.mock.calls]
  expect(told).toEqual(message ? [[message]] : [])
})

test('each environment gets the data that it needs for a payment', async () => {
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
  // `orderbillid` is absent because `JSON.stringify` leaves out undefined values, and a top-up has
  // no order.
  expect(JSON.parse(decodeURIComponent(param))).toEqual({
    token: 'secret',
    gatherbillid: made()[2],
    sumto: 9.5,
  })
})

test('a plain browser shows where to pay and creates no payment', async () => {
  await pay()
  expect(form.showTip).toHaveBeenCalledWith('请在微信或手机应用中支付！')
  expect(create).not.toHaveBeenCalled()
})

test.each(['http://pay.example/', 'javascript:alert(1)', undefined])(
  'the page %s is not opened',
  async (url) => {
    on('app')
    // Without `mweb_url`, `openPayPage` takes the Alipay address, to which it adds no return
    // address.
    vi.mocked(kvsPayOrder).mockResolvedValue({ url })
    await expect(pay({ accounttype: 115 })).rejects.toThrow('支付页面无法打开！')
    expect(openWindow).not.toHaveBeenCalled()
  },
)

test('after a payment in WeChat the page is blocked until the server confirms it', async () => {
  on('weixin')
  states(OPEN)
  sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:ok' }))
  await pay()
  // The mocked `submit` does not run its function, so the test takes the function and runs it
  // itself.
  const [held, words] = form.submit.mock.lastCall as [() => Promise<unknown>, string]
  const ended = vi.fn()
  void held().then(ended)
  await wait(6)
  expect([words, ended.mock.calls.length]).toEqual(['支付中...', 0])
  states(PAID)
  // Requests went out after 0, 2, 4 and 6 seconds and got OPEN. The one after 8 seconds gets PAID
  // and ends the blocking.
  await wait(2)
  expect(ended).toHaveBeenCalled()
  expect(form.showTip.mock.calls).toEqual([['支付成功']])
})

test('if the server does not confirm a payment for long, a message is shown and the page can be used again', async () => {
  on('weixin')
  states(OPEN)
  sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:ok' }))
  await pay()
  const [held] = form.submit.mock.lastCall as [() => Promise<unknown>]
  // Not awaited yet: the promise settles only once the fake clock has moved by the 30 seconds of
  // `CONFIRMATION_TIMEOUT`.
  const ended = held()
  await wait(30)
  await ended
  expect(form.showTip.mock.lastCall).toEqual(['微信已付款，商家尚未到账，请稍后查看！'])
})

test.each(['mini', 'weixin', 'app'] as const)(
  'in %s, a payment that may have been made is only repeated if the customer agrees',
  async (road) => {
    on(road)
    states(OPEN)
    sdk.chooseWXPay.mockImplementation(({ complete }) => complete({ errMsg: 'chooseWXPay:ok' }))
    const again = vi.fn(async () => false)
    // Answers yes to the app's own question whether the payment succeeded, so that `again` counts
    // just the questions about paying again.
    const ask = (question: string) => question === '支付成功？' || again()
    form.askDuringCommand.mockImplementation(ask)
    await pay()
    await pay()
    expect([again.mock.calls.length, create.mock.calls.length]).toEqual([1, 1])
    again.mockResolvedValue(true)
    await pay()
    expect(create).toHaveBeenCalledTimes(2)
    // The payment succeeds while the question is open.
    again.mockImplementation(async () => {
      states(PAID)
      await wait(3)
      return true
    })
    // The customer agrees to pay again, but the watch has meanwhile deleted the pending id.
    // `confirmPayingAgain` therefore returns false and no third bill is created.
    await pay()
    expect(create).toHaveBeenCalledTimes(2)
  },
)

test('the question whether to pay again is closed when the payment succeeds, even on another page', async () => {
  on('mini')
  states(OPEN)
  await pay()
  // This question gets an answer only when `dropQuestion` is called. If the success did not close
  // it, `await again` would hang.
  const asked = new Promise<boolean>((answer) =>
    vi.mocked(dropQuestion).mockImplementation(() => answer(false)),
  )
  const next = { ...form, askDuringCommand: vi.fn(() => asked) }
  vi.mocked(isOnTop).mockImplementation((page) => page === next)
  const again = pay({}, next)
  // The second payment must reach its question while the bill is still open. Otherwise
  // `ensureNotYetPaid` would find it paid and not ask.
  await wait(1)
  states(PAID)
  await wait(3)
  await again
  expect(create).toHaveBeenCalledOnce()
})

test('a payment that may have been made before a restart is shown when it succeeds', async () => {
  on('mini')
  states(OPEN)
  const payment = { purpose: 'order5', billid: ++id, event: 4, form: form as unknown as Form }
  // Imitates a restart: the id and the mark are stored, but no watch exists in memory.
  storePendingPaymentId(payment.purpose, payment.billid)
  markAsPossiblyPaid(payment)
  form.askDuringCommand.mockResolvedValue(false)
  await pay()
  states(PAID)
  await wait(3)
  expect(form.showTip.mock.calls).toEqual([['支付成功']])
  expect(create).not.toHaveBeenCalled()
})

test('closing the first payment sheet does not affect the second payment', async () => {
  on('weixin')
  states(OPEN)
  const close: (() => void)[] = []
  sdk.chooseWXPay.mockImplementation(({ complete }) => {
    close.push(() => complete({ errMsg: 'chooseWXPay:cancel' }))
  })
  form.askDuringCommand.mockResolvedValue(true)
  await pay()
  await pay()
  // Marks belong to single bills. Closing the first sheet clears the first bill's mark, so the
  // third payment still asks about the second bill.
  close[0]()
  await pay()
  expect(form.askDuringCommand).toHaveBeenCalledTimes(2)
})

test('the state of a payment is requested again if the first response never arrives', async () => {
  on('mini')
  states(PAID)
  vi.mocked(getBillData).mockReturnValueOnce(new Promise(() => {}))
  await pay()
  // The first request starts after 2 seconds and is given up after 12. The next one follows at 14
  // and gets PAID.
  await wait(15)
  expect(form.showTip.mock.calls).toEqual([['支付成功']])
})

test('an earlier payment that succeeded is shown as the last one, and the new one is not created', async () => {
  on('app')
  form.askDuringCommand.mockResolvedValue(false)
  await pay()
  states(PAID)
  await pay({ sumto: 20 })
  expect(form.showTip.mock.calls).toEqual([['上次支付已成功！']])
  expect(create).toHaveBeenCalledOnce()
  expect(paid).not.toHaveBeenCalled()
  // Showing the earlier success deleted the pending id, so a new bill is created although the
  // server still reports PAID.
  await pay()
  expect(create).toHaveBeenCalledTimes(2)
})

test('no payment is created while the earlier one is unknown, but one that no longer exists does not matter', async () => {
  on('app')
  await pay()
  vi.mocked(getBillData).mockRejectedValue(new NoAnswer('网络连接失败'))
  await expect(pay()).rejects.toThrow('网络连接失败')
  expect(create).toHaveBeenCalledOnce()
  // An error other than `NoAnswer` is a reply from the server, so the earlier bill counts as
  // unpaid.
  vi.mocked(getBillData).mockRejectedValue(new Error('单据不存在！'))
  await pay()
  expect(create).toHaveBeenCalledTimes(2)
})

const lost = new NoAnswer('网络连接失败')
const refused = new Error('余额支付不能大于余额！')

test.each<[string, unknown, number, string[]]>([
  ['a payment in another way', undefined, FAILED, []],
  ['an unconfirmed payment in another way', lost, FAILED, []],
  ['a refused payment in another way', refused, FAILED, ['支付失败']],
  ['a payment in another way', undefined, PAID, ['上次支付已成功！']],
])('an open payment after %s (%s) ends in state %s and shows %s', async (_, fault, state, tips) => {
  on('weixin')
  states(OPEN)
  await pay()
  const run = () => (fault ? Promise.reject(fault) : Promise.resolve())
  const payable = { purpose: 'order5', event: 4 }
  // A refusal makes the old payment count again, so its failure is shown. After `lost`, the server
  // may have cancelled it, so it stays replaced and its failure is silent.
  await replacePendingPayment(form as unknown as Form, payable, run).catch(() => {})
  states(state)
  await wait(10)
  expect(form.showTip.mock.calls.flat()).toEqual(tips)
  expect(paid).not.toHaveBeenCalled()
})

test('a payment that was replaced by another is not shown as failed, even if a third one was refused', async () => {
  on('weixin')
  states(OPEN)
  await pay()
  const end = (run: () => Promise<unknown>) =>
    replacePendingPayment(form as unknown as Form, { purpose: 'order5', event: 4 }, run)
  await end(async () => {})
  // The bill is already replaced, so this refusal does not undo the first replacement.
  await end(() => Promise.reject(refused)).catch(() => {})
  states(FAILED)
  await wait(10)
  expect(form.showTip).not.toHaveBeenCalled()
})

test('of two payments for the same order, the earlier one is only shown if it was paid, and the later one stays open', async () => {
  on('weixin')
  states(OPEN)
  await pay()
  await pay()
  const [earlier] = made()
  // The state depends on the bill here, because both bills are watched at the same time.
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

test('a payment that is created after its page was closed does not hide a newer one', async () => {
  on('weixin')
  states(OPEN)
  let arrive = (_billid: number) => {}
  create.mockReturnValueOnce(new Promise<number>((resolve) => (arrive = resolve)))
  const left = pay({}, { ...form, isOpen: false })
  await pay()
  // If this late id became the pending one, `isFinished` would be true for the newer bill and its
  // success would not be shown.
  arrive(++id)
  await left
  states(PAID)
  await wait(3)
  expect(form.showTip.mock.calls.flat()).toEqual(['支付成功'])
})

test('the result of a payment is shown when its customer signs in again, and to nobody else', async () => {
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
  // Clears the recorded calls but keeps the state PAID.
  vi.mocked(getBillData).mockClear()
  await wait(6)
  expect(getBillData).not.toHaveBeenCalled()
  await signIn(payer)
  await wait(0)
  expect(form.showTip.mock.calls.flat()).toEqual(['支付成功'])
})

test('a customer on another page sees the result of the payment and stays there', async () => {
  on('mini')
  states(OPEN, PAID)
  await pay()
  // The customer leaves before the first request at 2 seconds. The one at 4 seconds gets PAID.
  vi.mocked(isOnTop).mockReturnValue(false)
  await wait(6)
  expect(form.showTip).toHaveBeenCalledWith('支付成功')
  expect(raised).toHaveBeenCalledWith(4)
  expect([form.trueClose, paid].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
})
