/*
 * Checks what happens when the client stays open past midnight. The tests move the clock by one
 * day and compare the requests or dates before and after. Two of them also dispatch
 * `visibilitychange`, the event a browser sends when a page is shown again. The third sends no
 * such event and keeps the server silent, so the new date has to come from the client itself.
 */
import { cell, openBill, pickRecord, press, saveBill, scanGoods } from './billPage'
import { expect, openPage, signIn, test, topPage } from './client'

test('when the client is shown again on the next day, the first page and a new sale are loaded again', async ({
  page,
  server,
}) => {
  const countRequests = async (method: string) => (await server.requests(method)).length
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  // Taken after both pages have been opened, so later requests count as caused by the new day.
  const [figureRequests, billRequests] = [
    await countRequests('getParams'),
    await countRequests('getBillEdit'),
  ]

  // One day has 24 * 60 * 60 * 1000 = 86,400,000 milliseconds.
  await page.clock.setFixedTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => countRequests('getBillEdit')).toBe(billRequests + 1)
  await expect.poll(() => countRequests('getParams')).toBeGreaterThan(figureRequests)
})

test('on the next day, a report of today shows the new day, but a list until a chosen date is not loaded again', async ({
  page,
  server,
}) => {
  const requestedEnds = async (servermethod: string) =>
    (await server.sourceRequests())
      .filter((request) => request.servermethod === servermethod)
      .map(({ enddate }) => enddate)
  await signIn(page)
  await openPage(page, { page: 'billList' })
  await press(page, '筛选')
  // The date is confirmed unchanged. It still becomes a chosen date, which must not move with the
  // clock, unlike the end of the report opened next.
  await topPage(page).getByRole('button', { name: '结束日期' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await press(page, '确定')
  await expect.poll(() => requestedEnds('billList')).toHaveLength(2)
  await openPage(page, { page: 'saleList' })
  await expect.poll(() => requestedEnds('salelist')).toHaveLength(1)

  // Request dates are in seconds, so the next day is 86,400 more, whereas the clock below is set
  // in milliseconds.
  const [today] = await requestedEnds('salelist')
  await page.clock.setFixedTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => requestedEnds('salelist')).toEqual([today, Number(today) + 86_400])
  // Checked after the report has been loaded again, when a reload of the list would have been
  // triggered by the same event.
  expect(await requestedEnds('billList')).toHaveLength(2)
})

test('a sale that gets its first goods on the next day has the new date, even before the server responds', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  const evening = await cell(page, '单据时间').textContent()
  // Replaces the clock without telling the page, so the sale can notice the new day only when it
  // reads the time itself.
  await page.evaluate(() => {
    const realNow = Date.now
    Date.now = () => realNow() + 86_400_000
  })
  // This response is not released, so neither the shown date nor the saved one can come from it.
  await server.holdResponse('getBillEdit')
  await scanGoods(page, '6900000000097')
  await expect(cell(page, '单据时间')).not.toHaveText(evening!)
  await saveBill(page)
  const [sale] = await server.requests('kvsaSaveBill')
  const { createtime } = sale.data as { createtime: number }
  // `createtime` is in seconds. A full day would be 86,400, and the margin of 400 covers the time
  // that passes before this line.
  expect(createtime - Date.now() / 1000).toBeGreaterThan(86_000)
})
