import type { Page, Route } from '@playwright/test'
import { cell, press } from './billPage'
import { answered, expect, goBack, signIn, test, top, type Server } from './client'

const rest = (page: Page) => cell(page, '待出库商品')

/** Opens what is left to ship of an order. */
async function openRest(page: Page) {
  await signIn(page)
  await press(page, '订货列表')
  await top(page)
    .locator('.bill-card', { hasText: /\(待出库\).*\(部分付款\)/ })
    .click()
  await cell(page, '出库/发货记录').click()
  await rest(page).click()
}

/** Ships all that is left of an order, without a carrier. */
async function shipRest(page: Page) {
  await press(page, '保存')
  await expect(top(page).getByRole('textbox', { name: '物流单号' })).toBeVisible()
  await press(page, '保存')
}

/**
 * Each ends on the deliveries of the order, which do not know yet of what has just been shipped, and answers what lets
 * them know.
 */
const mishaps: [what: string, ship: (page: Page, server: Server) => Promise<() => unknown>][] = [
  [
    'the answer was lost and the order could not be loaded',
    async (page, server) => {
      const lost = { times: 1, lost: true } as const
      await server.order(
        { method: 'plqCenterOrderSend', ...lost },
        { method: 'getBillEdit', ...lost },
      )
      await shipRest(page)
      await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
      await answered(page, 'getBillEdit', () => press(page, '返回'))
      return () => {}
    },
  ],
  [
    'the order takes its time to load',
    async (page, server) => {
      const order = await server.hold('getBillEdit')
      await shipRest(page)
      await order.asked()
      return order.release
    },
  ],
  [
    'the page was left while the shipment was still on its way',
    async (page) => {
      const shipment = new Promise<Route>((resolve) =>
        page.route('/api', (route) =>
          route.request().postData()?.includes('plqCenterOrderSend')
            ? resolve(route)
            : route.continue(),
        ),
      )
      await shipRest(page)
      const route = await shipment
      await goBack(page)
      return () => route.continue()
    },
  ],
]

for (const [what, ship] of mishaps)
  test(`goods are shipped once: ${what}`, async ({ page, server }) => {
    await openRest(page)
    const tell = await ship(page, server)

    await rest(page).click()
    await tell()
    await expect(rest(page)).toHaveCount(0)
    await expect(top(page).getByRole('heading')).toHaveText('出库/发货记录')
    await expect(top(page).getByRole('button', { name: '确认收货' })).toHaveCount(2)
    expect(await server.requests('plqCenterOrderSend')).toHaveLength(1)
  })

test('a second tap while goods are on their way leaves no page behind', async ({
  page,
  server,
}) => {
  await openRest(page)
  const shipment = await server.hold('plqCenterOrderSend')
  await shipRest(page)
  await shipment.asked()
  await press(page, '保存')
  await shipment.release()
  await expect(top(page).getByRole('heading')).toHaveText('出库/发货记录')
  await expect(rest(page)).toHaveCount(0)
})
