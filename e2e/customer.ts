import type { Page } from '@playwright/test'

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
