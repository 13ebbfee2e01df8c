import type { Page } from '@playwright/test'
import { press } from './billPage'
import { ADMIN, expect, openTab, signIn, topPage } from './client'

export const CUSTOMER = '13500135000'

/** Signs in to the server directly, without the client. */
async function signInToServer(page: Page, app_id: number, name: string) {
  const call = async (body: object) => {
    const response = await page.request.post('/api', { data: { app_id, ...body } })
    return (await response.json()).result
  }
  const { token } = await call({ method: 'login', name, password: '123456' })
  return { token, callServer: (method: string, data: object) => call({ method, token, data }) }
}

/** Returns a function that sends requests as staff, to change something while a customer uses the client. */
export const signInStaff = async (page: Page) => (await signInToServer(page, 23, ADMIN)).callServer

/** Sends requests as a customer, without the client. `readSource` returns the data of a data source. */
export async function signInCustomer(page: Page, name = CUSTOMER) {
  const { token, callServer } = await signInToServer(page, 101, name)
  const readSource = async (servermethod: string, param: object = {}) =>
    (await callServer('getPageData', { components: { c: { servermethod, ...param } } })).components
      .c.data
  return { callServer, readSource, token: token as string }
}

export const SHOP_URL = '/?app_id=101&tenant_app_id=57'

/** Runs the client in the phone app, where customers can pay online. */
export const usePhoneApp = (page: Page) =>
  page.addInitScript({ path: 'devserver/standins/container.js' })

/** Opens the shop and signs a customer in. */
export const signInToShop = (page: Page, name = CUSTOMER) => signIn(page, name, undefined, SHOP_URL)

/** Adds goods to the cart. Each further argument is the index of a + button to tap: goods with SKUs have several. */
export async function addToCart(page: Page, ware: string, ...plusButtons: number[]) {
  await openTab(page, '商品')
  await topPage(page)
    .getByRole('button', { name: `购买${ware}`, exact: true })
    .click()
  const sheet = page.locator('.ware-select')
  for (const index of plusButtons)
    await sheet.getByRole('button', { name: '增加' }).nth(index).click()
  await sheet.getByRole('button', { name: '确认' }).click()
  await expect(sheet).toBeHidden()
}

/** Goes on from the cart to the order. */
export const submitCart = (page: Page) =>
  topPage(page).getByRole('button', { name: /下单$/ }).click()

/** Pays on the page of the payment service, then answers the client's question whether the payment was made. */
export async function payOnline(page: Page, outcome = '支付成功', answer = '确认') {
  const popup = page.waitForEvent('popup')
  await press(page, '确认支付')
  const payPage = await popup
  await payPage.getByRole('button', { name: outcome }).click()
  await payPage.close()
  await page.getByRole('button', { name: answer, exact: true }).click()
}
