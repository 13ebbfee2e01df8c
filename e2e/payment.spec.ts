/*
 * Drives the client through paying an order and compares what the page shows with what the server
 * holds afterwards. Most tests find an unpaid order, open its payment page and disturb the
 * payment: an answer is lost or held back, the page is left, or another payment or a cancellation
 * takes over. The amount still due is read through the functions that `signInCustomer` returns, so
 * the check does not depend on the page under test. Faults and held responses are set on `server`
 * before the tap they are meant for. Counting `plqClientSaveGather` requests shows whether a
 * repeated tap sent a second payment.
 */
import type { Page } from '@playwright/test'
import { press } from './billPage'
import {
  expect,
  expectMessage,
  openPage,
  openTab,
  test,
  topPage,
  waitUntilSettled,
  type Server,
} from './client'
import { payOnline, signInCustomer, signInToShop, usePhoneApp } from './customer'

/** An order without any payment. `due` returns the amount that is still to be paid. */
async function findUnpaidOrder(page: Page) {
  const { readSource } = await signInCustomer(page)
  const { list } = await readSource('orderlist', { pagesize: 30 })
  // If no order in the list matches both states, `find` returns undefined and this destructuring
  // throws, so a test stops here and not at some later click.
  const { billtype, id: billid } = list.detail.find(
    (order: Record<string, number>) => order.billstate === 2 && order.paystate === 1,
  )
  // A function and not a value, because tests compare the amount before and after a payment. Each
  // call reads it from the server again.
  const due = async () =>
    (await readSource('orderpayaction', { billid })).bill.balancesumto as number
  return { billtype, billid, due }
}
type Order = Awaited<ReturnType<typeof findUnpaidOrder>>

const amountField = (page: Page) => topPage(page).getByRole('textbox', { name: '本次支付' })

async function openPayment(page: Page, { billid, due }: Order, method: string) {
  await openPage(page, { page: 'orderPay', billid })
  await topPage(page).getByRole('radio', { name: method }).click()
  // Waiting for the amount shows that the form has been filled in before a test types into it.
  // `due` is read once, before the retries start, and compared as text: 12.5 must appear as
  // "12.5".
  await expect(amountField(page)).toHaveValue(`${await due()}`)
}

/** Opens the payment of an unpaid order. Returns a function for the amount that is still to be paid. */
async function openUnpaidOrder(page: Page, method: string) {
  await signInToShop(page)
  const order = await findUnpaidOrder(page)
  await openPayment(page, order, method)
  return order.due
}

const expectPaid = async (page: Page, method: string) => {
  await expect(topPage(page).getByRole('heading', { level: 1 })).toHaveText('支付结果')
  // The name is matched as a part of the heading and can be shorter than the label of the radio
  // button: "支付宝支付" is chosen, "支付宝" is expected.
  await expect(topPage(page).getByRole('heading', { name: method })).toBeVisible()
}

/** Pays on the page of the payment service. */
async function payOnServicePage(page: Page) {
  // The wait for the popup starts before the tap and is awaited after it. Started later, it could
  // miss a popup that opens at once.
  const popup = page.waitForEvent('popup')
  await press(page, '确认支付')
  await (await popup).getByRole('button', { name: '支付成功' }).click()
}

test('in the phone app, an order is paid on a separate page', async ({ page }) => {
  await usePhoneApp(page)
  const due = await openUnpaidOrder(page, '支付宝支付')
  await payOnServicePage(page)
  // Without `exact`, the name would also match a button "确认支付", because Playwright looks for a
  // part of the name, and a click on two matches fails.
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expectPaid(page, '支付宝')
  expect(await due()).toBe(0)
})

test.describe('inside WeChat', () => {
  test.use({ userAgent: 'MicroMessenger/8' })

  for (const isMiniProgram of [false, true])
    test(`an order is paid ${isMiniProgram ? 'in a mini program' : 'in its browser'}`, async ({
      page,
    }) => {
      // Init scripts run before the scripts of the page, so the name is in place when the client
      // starts. They have to be added before `openUnpaidOrder` loads it.
      if (isMiniProgram) await page.addInitScript(() => (window.name = 'mini'))
      await page.addInitScript({ path: 'devserver/standins/weixin.js' })
      const due = await openUnpaidOrder(page, '微信支付')
      // This can only be set after `openUnpaidOrder`, because `lxapp` and its operator belong to
      // the running client. The payment comes after it.
      await page.evaluate(() => (window.lxapp!.operator!.wx_open_id = 'me'))
      await payOnServicePage(page)
      await expectPaid(page, '微信')
      expect(await due()).toBe(0)
    })
})

test('a payment from the balance whose response was lost is not made twice', async ({
  page,
  server,
}) => {
  const due = await openUnpaidOrder(page, '余额支付')
  // The server carries out this one payment, but its answer never reaches the client. `times: 1`
  // lets the second tap through undisturbed.
  await server.setFaults({ method: 'plqClientSaveGather', times: 1, lost: true })
  await press(page, '确认支付')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '确认支付')
  await expectPaid(page, '余额支付')
  expect(await due()).toBe(0)
  // The second tap led to the result page without another request of this kind, so the client
  // found the first payment and did not repeat it.
  expect(await server.requests('plqClientSaveGather')).toHaveLength(1)
})

test('another amount typed after a payment whose response was lost is not reported as paid', async ({
  page,
  server,
}) => {
  const due = await openUnpaidOrder(page, '余额支付')
  const before = await due()
  await amountField(page).fill('10')
  await server.setFaults({ method: 'plqClientSaveGather', times: 1, lost: true })
  await press(page, '确认支付')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await amountField(page).fill('20')
  await press(page, '确认支付')
  await expect(page.getByText('上次支付已成功！')).toBeVisible()
  // With 100 due, the lost payment of 10 leaves 90. The second tap reports that payment and puts
  // 90 into the field; the 20 typed in between is not paid.
  await expect(amountField(page)).toHaveValue(`${before - 10}`)
  expect(await due()).toBe(before - 10)
})

for (const method of ['微信支付', '货到付款'])
  test(`a payment from the balance whose response was lost is found before paying with ${method}`, async ({
    page,
    server,
  }) => {
    await usePhoneApp(page)
    const due = await openUnpaidOrder(page, '余额支付')
    const before = await due()
    await amountField(page).fill('10')
    await server.setFaults({ method: 'plqClientSaveGather', times: 1, lost: true })
    await press(page, '确认支付')
    await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
    // Choosing another method must not make the client forget the payment whose outcome it does
    // not know. The next tap has to settle that one first.
    await topPage(page).getByRole('radio', { name: method }).click()
    await press(page, '确认支付')
    await expect(page.getByText('上次支付已成功！')).toBeVisible()
    await expect(amountField(page)).toHaveValue(`${before - 10}`)
    expect(await server.requests('plqClientSaveGather')).toHaveLength(1)
  })

test('a payment that is still being sent when its page is left is not made twice', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  const order = await findUnpaidOrder(page)
  const before = await order.due()
  const response = await server.holdResponse('plqClientSaveGather')
  const pay = async () => {
    await openPayment(page, order, '余额支付')
    await amountField(page).fill('10')
    await press(page, '确认支付')
  }
  await pay()
  // The first payment must be on its way before the page is left; otherwise the test would only
  // show that leaving the page in time prevents a payment.
  await response.waitForRequest()
  await press(page, '返回')
  // The same amount is paid again from a new page while the first request is still unanswered. The
  // client has to join the two into one payment.
  await pay()
  // The release causes the message, so it is handed over as a callback and not run beforehand.
  await expectMessage(page, '支付成功', () => response.release())
  // A second request could still follow the message. Counting before the client has settled would
  // miss it.
  await waitUntilSettled(page)
  expect(await order.due()).toBe(before - 10)
  expect(await server.requests('plqClientSaveGather')).toHaveLength(1)
})

test('a payment is refused if its page shows an amount from before the last payment', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  const order = await findUnpaidOrder(page)
  const before = await order.due()
  // Opens the payment page twice, one above the other. The upper one pays, and the lower one is
  // left with the amount from before.
  for (let pages = 0; pages < 2; pages++) await openPayment(page, order, '余额支付')
  // Without `times`, this fault lasts until `setFaults()` clears it, which happens after the
  // return to the lower page. That page therefore still shows the old amount.
  await server.setFaults({ method: 'getPageData', lost: true })
  await payPartFromBalance(page)
  await press(page, '返回')
  await server.setFaults()
  await expect(amountField(page)).toHaveValue(`${before}`)
  await press(page, '确认支付')
  await expect(page.getByText('数据已更新，请核对后重新提交！')).toBeVisible()
  await expect(amountField(page)).toHaveValue(`${before - 10}`)
  // The one request is the payment of 10 made on the upper page. The refused tap sent none.
  expect(await server.requests('plqClientSaveGather')).toHaveLength(1)
})

test('the orders show a payment whose response was lost, also after its page was left', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await openTab(page, '订单')
  const pay = topPage(page).locator('.customer-bill').first().getByRole('button', { name: '付款' })
  await pay.click()
  // The order was picked from the list, so its amount is not known here. Any text in the field
  // shows that the form has loaded.
  await expect(amountField(page)).not.toHaveValue('')
  await topPage(page).getByRole('radio', { name: '余额支付' }).click()
  await server.setFaults({ method: 'plqClientSaveGather', times: 1, lost: true })
  await press(page, '确认支付')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '返回')
  // The list must be visible first, because a count of 0 would also hold while no order is shown
  // yet.
  await expect(topPage(page).locator('.customer-bill').first()).toBeVisible()
  await expect(pay).toHaveCount(0)
})

test('an order that was cancelled before its payment is shown as cancelled', async ({ page }) => {
  await signInToShop(page)
  const { callServer, readSource } = await signInCustomer(page)
  const { billtype, id: billid } = (await readSource('orderlist', { pagesize: 1 })).list.detail[0]
  await openTab(page, '订单')
  const order = topPage(page).locator('.customer-bill').first()
  await order.getByRole('button', { name: '付款' }).click()
  await expect(amountField(page)).not.toHaveValue('')
  // Cancels the order past the open payment page, which still offers to pay it.
  await callServer('plqClientOrderCancel', { billtype, billid, memo: '买错了' })
  await press(page, '确认支付')
  await expect(page.getByText('订单已取消！')).toBeVisible()
  await press(page, '返回')
  await expect(order).toContainText('已取消')
})

/** Opens the page of the payment service, and closes it without paying. */
async function leaveServicePage(page: Page) {
  const popup = page.waitForEvent('popup')
  await press(page, '确认支付')
  await (await popup).close()
}

async function payPartFromBalance(page: Page) {
  await topPage(page).getByRole('radio', { name: '余额支付' }).click()
  await amountField(page).fill('10')
  await press(page, '确认支付')
  await expectPaid(page, '余额支付')
}

/** Waits until the client has looked up a payment that `command` has replaced. It must not report it as failed. */
async function expectNoFailure(page: Page, server: Server, command: string) {
  // The lookup must come after the command in the request log: with the command at index 7, a
  // lookup at 9 counts and one at 5 does not. The command must have been sent before this runs,
  // since `lastIndexOf` returns -1 for a missing one.
  const isLookedUp = async () => {
    const methods = (await server.requests()).map(({ method }) => method)
    return methods.lastIndexOf('getBillData') > methods.lastIndexOf(command)
  }
  await expect.poll(isLookedUp).toBe(true)
  await waitUntilSettled(page)
  // A count of 0 is true at once, so it only means something after the lookup and the wait above.
  await expect(page.getByText('支付失败')).toHaveCount(0)
}

test.describe('inside WeChat', () => {
  test.use({ userAgent: 'MicroMessenger/8' })

  test('an online payment that was left and replaced by one from the balance is not reported as failed', async ({
    page,
    server,
  }) => {
    await page.addInitScript({ path: 'devserver/standins/weixin.js' })
    const due = await openUnpaidOrder(page, '微信支付')
    const before = await due()
    await page.evaluate(() => (window.lxapp!.operator!.wx_open_id = 'me'))
    await leaveServicePage(page)
    await payPartFromBalance(page)
    await expectNoFailure(page, server, 'plqClientSaveGather')
    expect(await due()).toBe(before - 10)
  })
})

/**
 * The key completes the title of a test. The first value is the request that `expectNoFailure`
 * looks for, the second makes the replacement.
 */
const replacements: Record<string, [string, (page: Page, order: Order) => Promise<unknown>]> = {
  'replaced by one from the balance': [
    'plqClientSaveGather',
    async (page, order) => {
      await openPayment(page, order, '余额支付')
      await amountField(page).fill('10')
      await press(page, '确认支付')
      // The client asks first, because the customer has said that the online payment was made.
      await page.getByRole('button', { name: '确认', exact: true }).click()
      await expectPaid(page, '余额支付')
    },
  ],
  'cancelled with its order': [
    'plqClientOrderCancel',
    async (page, { billtype, billid }) => {
      await openPage(page, { page: 'billView', billtype, billid })
      await press(page, '取消订单')
      await page.getByLabel('取消原因').fill('不想要了')
      await page.getByRole('button', { name: '确定' }).click()
      await expect(page.getByText('取消单据成功！')).toBeVisible()
    },
  ],
}
for (const [what, [command, replacePayment]] of Object.entries(replacements))
  test(`in the phone app, an online payment that was left and ${what} is not reported as failed`, async ({
    page,
    server,
  }) => {
    await usePhoneApp(page)
    await signInToShop(page)
    const order = await findUnpaidOrder(page)
    await openPayment(page, order, '微信支付')
    await leaveServicePage(page)
    await page.getByRole('button', { name: '确认', exact: true }).click()
    // The confirmation closes the payment page, so each replacement has to open the page it needs.
    await expect(amountField(page)).toHaveCount(0)
    await replacePayment(page, order)
    await expectNoFailure(page, server, command)
  })

test('an online payment that was made after all is reported before another payment is made', async ({
  page,
}) => {
  await usePhoneApp(page)
  await signInToShop(page)
  const order = await findUnpaidOrder(page)
  const before = await order.due()
  await openPayment(page, order, '微信支付')
  await amountField(page).fill('10')
  await payOnline(page, '支付成功', '取消')
  await expect(amountField(page)).toHaveCount(0)
  await openPayment(page, order, '余额支付')
  await press(page, '确认支付')
  await expect(page.getByText('上次支付已成功！')).toBeVisible()
  // Only the 10 paid online is missing. The tap on the balance payment reported it and took
  // nothing more.
  expect(await order.due()).toBe(before - 10)
})
