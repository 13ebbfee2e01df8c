import { cell, openBill, pick, save, scan } from './billPage'
import { expect, signIn, test } from './client'

test('when the client is shown again on the next day, the first page and a new sale are loaded again', async ({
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

test('a sale that gets its first goods on the next day has the new date, even before the server responds', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  const evening = await cell(page, '单据时间').textContent()
  await page.evaluate(() => {
    const clock = Date.now
    Date.now = () => clock() + 86_400_000
  })
  await server.hold('getBillEdit')
  await scan(page, '6900000000097')
  await expect(cell(page, '单据时间')).not.toHaveText(evening!)
  await save(page)
  const [sale] = await server.requests('kvsaSaveBill')
  const { createtime } = sale.data as { createtime: number }
  expect(createtime - Date.now() / 1000).toBeGreaterThan(86_000)
})
