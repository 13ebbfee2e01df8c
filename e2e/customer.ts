import type { Page } from '@playwright/test'
import { press } from './billPage'
import { ADMIN, expect, signIn, top } from './client'

export const CUSTOMER = '13500135000'

/** Asks the server in a sign-in of its own. */
async function askAs(page: Page, app_id: number, name: string) {
  const call = async (body: object) => {
    const reply = await page.request.post('/api', { data: { app_id, ...body } })
    return (await reply.json()).result
  }
  const { token } = await call({ method: 'login', name, password: '123456' })
  return { token, ask: (method: string, data: object) => call({ method, token, data }) }
}

/** What the shop does meanwhile. */
export const asStaff = async (page: Page) => (await askAs(page, 23, ADMIN)).ask

/** What a customer's phone asks of the server, once it is signed in. */
export async function asCustomer(page: Page, name = CUSTOMER) {
  const { token, ask } = await askAs(page, 101, name)
  const read = async (servermethod: string, param: object = {}) =>
    (await ask('getPageData', { components: { c: { servermethod, ...param } } })).components.c.data
  return { ask, read, token: token as string }
}

export const SHOP = '/?app_id=101&tenant_app_id=57'

/** Has the client run in the phone's app, where customers can pay. */
export const onPhone = (page: Page) =>
  page.addInitScript({ path: 'devserver/standins/container.js' })

/** Opens the shop of a company and signs a customer in there. */
export const enterShop = (page: Page, name = CUSTOMER) => signIn(page, name, undefined, SHOP)

/** Puts a ware into the cart, one more for each of the steppers that are named by their places. */
export async function buy(page: Page, ware: string, ...steppers: number[]) {
  await page.getByRole('tab', { name: '商品' }).click()
  await top(page)
    .getByRole('button', { name: `购买${ware}`, exact: true })
    .click()
  const sheet = page.locator('.ware-select')
  for (const place of steppers) await sheet.getByRole('button', { name: '增加' }).nth(place).click()
  await sheet.getByRole('button', { name: '确认' }).click()
  await expect(sheet).toBeHidden()
}

/** Pays on the page that the phone opens, and tells the client so. */
export async function payOnline(page: Page, outcome = '支付成功', told = '确认') {
  const popup = page.waitForEvent('popup')
  await press(page, '确认支付')
  const payPage = await popup
  await payPage.getByRole('button', { name: outcome }).click()
  await payPage.close()
  await page.getByRole('button', { name: told, exact: true }).click()
}
