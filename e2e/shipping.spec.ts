import type { Page } from '@playwright/test'
import { cell, press } from './billPage'
import {
  ADMIN,
  CLERK,
  answered,
  enter,
  expect,
  goBack,
  openPages,
  settled,
  signIn,
  signedInAs,
  slowly,
  test,
  told,
  top,
  type Server,
} from './client'

const rest = (page: Page) => cell(page, '待出库商品')

/** Signs in and opens the goods of an order that are left to ship. */
async function openRest(page: Page) {
  await signIn(page)
  await press(page, '订货列表')
  await openOrder(page)
}

async function openOrder(page: Page) {
  await top(page)
    .locator('.bill-card', { hasText: /\(待出库\).*\(部分付款\)/ })
    .click()
  await cell(page, '出库/发货记录').click()
  await rest(page).click()
}

/** Ships all goods that are left of an order, without a carrier. */
async function shipRest(page: Page) {
  await press(page, '保存')
  await expect(top(page).getByRole('textbox', { name: '物流单号' })).toBeVisible()
  await press(page, '保存')
}

const shipSlowly = (page: Page) => slowly(page, 'plqCenterOrderSend', () => shipRest(page))

/**
 * Each ships goods and ends on the deliveries of the order, which do not show this shipment yet. The returned function
 * lets the missing response arrive.
 */
const mishaps: [what: string, ship: (page: Page, server: Server) => Promise<() => unknown>][] = [
  [
    'the response was lost and the order could not be loaded',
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
    'the order takes long to load',
    async (page, server) => {
      const order = await server.hold('getBillEdit')
      await shipRest(page)
      await order.asked()
      return order.release
    },
  ],
  [
    'the page was left while the shipment was still being sent',
    async (page) => {
      const arrive = await shipSlowly(page)
      await goBack(page)
      return arrive
    },
  ],
]

for (const [what, ship] of mishaps)
  test(`goods are not shipped twice if ${what}`, async ({ page, server }) => {
    await openRest(page)
    const tell = await ship(page, server)

    await rest(page).click()
    await tell()
    await expect(rest(page)).toHaveCount(0)
    await expect(top(page).getByRole('heading')).toHaveText('出库/发货记录')
    await expect(top(page).getByRole('button', { name: '确认收货' })).toHaveCount(2)
    expect(await server.requests('plqCenterOrderSend')).toHaveLength(1)
  })

test('a second tap while goods are being shipped does not open another page', async ({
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

const DONE = '操作成功！'

test('the goods left of an order can be shipped in parts', async ({ page, server }) => {
  await openRest(page)
  await top(page).getByRole('button', { name: '减少' }).first().click()
  await shipRest(page)
  await expect(top(page).getByRole('heading')).toHaveText('出库/发货记录')
  await rest(page).click()
  await shipRest(page)
  await expect(rest(page)).toHaveCount(0)
  expect(await server.requests('plqCenterOrderSend')).toHaveLength(2)
})

test('goods entered again while they are being shipped are not shipped twice', async ({
  page,
  server,
}) => {
  await openRest(page)
  const arrive = await shipSlowly(page)
  for (const below of ['出库/发货记录', '订货单', '订货单列表']) {
    await goBack(page)
    await expect(top(page).getByRole('heading')).toHaveText(below)
  }
  await openOrder(page)
  await shipRest(page)
  await told(page, DONE, arrive)
  await expect(top(page).getByRole('heading')).toHaveText('出库/发货记录')
  await expect(rest(page)).toHaveCount(0)
  expect(await server.requests('plqCenterOrderSend')).toHaveLength(1)
})

test('only the user who has shipped goods is told of it, also after a sign-out', async ({
  page,
  server,
}) => {
  const signInAgain = async (name: string, person: string) => {
    await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
    await enter(page, name)
    await signedInAs(page, person)
  }
  await openRest(page)
  const shipment = await server.hold('plqCenterOrderSend')
  await shipRest(page)
  await shipment.asked()
  await signInAgain(CLERK, '陈小明')
  await expect.poll(() => openPages(page)).toEqual(['main'])
  await shipment.release()
  await settled(page)
  await expect(page.getByText(DONE)).toHaveCount(0)
  await told(page, DONE, () => signInAgain(ADMIN, '李建国'))
})
