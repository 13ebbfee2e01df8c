import type { Page } from '@playwright/test'
import { expect, test } from './client'

const CUSTOMER = '13500135000'

/** Begins a top-up as a customer's phone does, and answers the page to pay it on. */
async function topUp(page: Page, sumto: number) {
  const call = async (body: object) => {
    const reply = await page.request.post('/api', { data: { app_id: 101, ...body } })
    return (await reply.json()).result
  }
  const { token } = await call({ method: 'login', name: CUSTOMER, password: '123456' })
  const ask = (method: string, data: object) => call({ method, token, data })
  const payment = { accounttype: 114, billsumto: sumto, paysumto: sumto }
  const billid = await ask('plqClientSaveRecharge', payment)
  const { mweb_url } = await ask('kvsPayOrder', { mode: 3, type: 0, billid, sumto })
  const state = async () => (await ask('getBillData', { billid })).billstate
  return { address: mweb_url as string, state }
}

test('the pay page says how a payment went, once, and leads back', async ({ page, baseURL }) => {
  const { address, state } = await topUp(page, 88.5)
  await page.goto(`${address}&redirect_url=${encodeURIComponent(`${baseURL}/?paid=1`)}`)
  await expect(page.getByText('¥88.50')).toBeVisible()
  expect(await state()).toBe(2)
  await page.getByRole('button', { name: '支付成功' }).click()
  await page.waitForURL('**/?paid=1')
  expect(await state()).toBe(1002)

  await page.goto(address)
  await expect(page.getByText('该支付已完成！')).toBeVisible()
  await expect(page.getByRole('button')).toHaveCount(0)
})

test('the pay page follows no address that is a script, and shows it as text', async ({ page }) => {
  const { address, state } = await topUp(page, 5)
  const script = 'javascript:document.body.append("<b>x</b>")'
  await page.goto(`${address}&redirect_url=${encodeURIComponent(script)}`)
  await expect(page.getByText(script)).toBeVisible()
  await page.getByRole('button', { name: '支付失败' }).click()
  await expect(page.locator('output')).toHaveText('支付失败')
  expect(await state()).toBe(1001)
  expect(page.url()).toContain('/pay?key=')
})
