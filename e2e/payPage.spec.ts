/*
 * Makes top-ups as a signed-in customer and follows them through the pay page to the state of the
 * bill on the server. topUp prepares a payment by server calls alone and returns its address, its
 * data and a way to ask for its state. Each entry of platforms turns this into code that opens the
 * pay page from the app, and the loop makes one test of each; the last two tests go to the address
 * directly. The bill starts in state 2 and ends in 1002 after a success or 1001 after a failure.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './client'
import { signInCustomer } from './customer'

/** Begins a top-up as a customer. Returns the address of its pay page. */
async function topUp(page: Page, sumto: number) {
  const { callServer, token } = await signInCustomer(page)
  const payment = { accounttype: 114, billsumto: sumto, paysumto: sumto }
  const billid = await callServer('plqClientSaveRecharge', payment)
  const { mweb_url } = await callServer('kvsPayOrder', { mode: 3, type: 0, billid, sumto })
  // A function and not a value, so that each call asks the server anew and can be polled.
  const state = async () => (await callServer('getBillData', { billid })).billstate
  return { address: mweb_url as string, state, payment: { billid, sumto }, callServer, token }
}

/** How each platform opens the pay page: the stand-in for the platform, the call, and the result that it reports. */
const platforms = {
  async 'the phone'({ address }: TopUp) {
    return { script: 'container', run: `container.openWindow('page1', '${address}')`, result: null }
  },
  async "WeChat's browser"({ payment, callServer }: TopUp) {
    const order = { mode: 1, type: 0, openid: 'o1', ...payment }
    const { package: prepared } = await callServer('kvsThirdPayOrder', order)
    // This is source text, as the whole call is run in the browser; it leaves the reported message
    // in window.payResult for the test to read.
    const complete = '({ errMsg }) => (window.payResult = errMsg)'
    const run = `wx.chooseWXPay({ package: '${prepared}', complete: ${complete} })`
    return { script: 'weixin', run, result: 'chooseWXPay:ok' }
  },
  async 'a mini program'({ payment: { billid, sumto }, token }: TopUp) {
    // Encoding keeps the quotes and braces of the JSON from breaking the address.
    const param = encodeURIComponent(JSON.stringify({ token, gatherbillid: billid, sumto }))
    const run = `wx.miniProgram.navigateTo({ url: '/pages/wxPay/wxPay?param=${param}' })`
    return { script: 'weixin', run, result: null }
  },
}
/**
 * Derived from topUp, so a change to what it returns is checked in each platform's entry.
 */
type TopUp = Awaited<ReturnType<typeof topUp>>

for (const [name, preparePayment] of Object.entries(platforms))
  test(`the stand-in for ${name} opens the pay page`, async ({ page }) => {
    const payment = await topUp(page, 12)
    const { script, run, result } = await preparePayment(payment)
    // Init scripts take effect from the next navigation, so this must come before goto.
    await page.addInitScript({ path: `devserver/standins/${script}.js` })
    await page.goto('/')
    // The wait starts before the call; a popup that opened earlier would be missed.
    const popup = page.waitForEvent('popup')
    await page.evaluate(run)
    await (await popup).getByRole('button', { name: '支付成功' }).click()
    await expect.poll(payment.state).toBe(1002)
    if (result)
      await page.waitForFunction(
        (text) => (window as { payResult?: string }).payResult === text,
        result,
      )
  })

test('the pay page reports a payment, leads back, and cannot be used twice', async ({
  page,
  baseURL,
}) => {
  const { address, state } = await topUp(page, 88.5)
  // The address already has a query, hence the "&". Encoding keeps the "?" and "=" of the return
  // address inside this one parameter.
  await page.goto(`${address}&redirect_url=${encodeURIComponent(`${baseURL}/?paid=1`)}`)
  await expect(page.getByText('¥88.50')).toBeVisible()
  expect(await state()).toBe(2)
  await page.getByRole('button', { name: '支付成功' }).click()
  await page.waitForURL('**/?paid=1')
  // Read once, without polling: the payment must be recorded by the time the page leads back.
  expect(await state()).toBe(1002)

  await page.goto(address)
  await expect(page.getByText('该支付已完成！')).toBeVisible()
  await expect(page.getByRole('button')).toHaveCount(0)
})

test('the pay page shows a return address that is a script as text, and does not run it', async ({
  page,
}) => {
  const { address, state } = await topUp(page, 5)
  // The markup inside makes the check stricter: put into the page as HTML, the text would lose its
  // tags and not be found.
  const script = 'javascript:document.body.append("<b>x</b>")'
  await page.goto(`${address}&redirect_url=${encodeURIComponent(script)}`)
  await expect(page.getByText(script)).toBeVisible()
  await page.getByRole('button', { name: '支付失败' }).click()
  await expect(page.locator('output')).toHaveText('支付失败')
  expect(await state()).toBe(1001)
  // After the failed payment the browser is still on the pay page, so the return address was not
  // followed.
  expect(page.url()).toContain('/pay?key=')
})
