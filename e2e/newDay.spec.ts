import { openBill } from './billPage'
import { expect, signIn, test } from './client'

test('who looks at the client on the next morning finds the new day on the first page and in a new sale', async ({
  page,
  server,
}) => {
  const asked = async (method: string) => (await server.requests(method)).length
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  const [figures, bills] = [await asked('getParams'), await asked('getBillEdit')]

  await page.clock.setFixedTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => asked('getBillEdit')).toBe(bills + 1)
  await expect.poll(() => asked('getParams')).toBeGreaterThan(figures)
})
