import type { Page } from '@playwright/test'
import { fillIn } from './client'

export const CUSTOMER = '13500135000'

/** What a customer's phone asks of the server, once it is signed in. */
export async function asCustomer(page: Page, name = CUSTOMER) {
  const call = async (body: object) => {
    const reply = await page.request.post('/api', { data: { app_id: 101, ...body } })
    return (await reply.json()).result
  }
  const { token } = await call({ method: 'login', name, password: '123456' })
  const ask = (method: string, data: object) => call({ method, token, data })
  const read = async (servermethod: string, param: object = {}) =>
    (await ask('getPageData', { components: { c: { servermethod, ...param } } })).components.c.data
  return { ask, read, token: token as string }
}

/** Opens the shop of a company and signs a customer in there. */
export async function enterShop(page: Page, name = CUSTOMER) {
  await page.goto('/?app_id=101&tenant_app_id=57')
  await page.waitForFunction(() => window.lxapp?.cart)
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
  await fillIn(page, name)
  await page.getByRole('button', { name: /登.*录/ }).click()
  await page.waitForFunction(() => window.lxapp?.isLogin)
}
