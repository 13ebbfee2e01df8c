/*
 * Ships the goods of an order through the pages of the client and counts the shipments that reach
 * the server. Faults, held responses and delayed requests create moments in which the client does
 * not yet know the outcome, and the tests then try to ship again, leave the page or change the
 * user. The number of plqCenterOrderSend requests shows whether goods went out twice, while the
 * list of deliveries shows whether the client has caught up.
 */
import type { Page } from '@playwright/test'
import { cell, press } from './billPage'
import {
  ADMIN,
  CLERK,
  awaitResponse,
  delayRequest,
  expect,
  expectMessage,
  expectUser,
  goBack,
  openPageNames,
  signIn,
  submitLogin,
  test,
  topPage,
  waitUntilSettled,
  type Server,
} from './client'

const unshippedGoods = (page: Page) => cell(page, '待出库商品')

/** Signs in and opens the goods of an order that are left to ship. */
async function openUnshippedGoods(page: Page) {
  await signIn(page)
  await press(page, '订货列表')
  await openUnshippedOfOrder(page)
}

async function openUnshippedOfOrder(page: Page) {
  // The text of the card must contain both states in this order. Exactly one card may match, since
  // a click on several matches fails.
  await topPage(page)
    .locator('.bill-card', { hasText: /\(待出库\).*\(部分付款\)/ })
    .click()
  await cell(page, '出库/发货记录').click()
  await unshippedGoods(page).click()
}

/** Ships the goods in the quantities that the page shows, without a carrier. */
async function shipRemaining(page: Page) {
  await press(page, '保存')
  // Both steps have a button called "保存". Without this wait, the second press could hit the button
  // of the first step again.
  await expect(topPage(page).getByRole('textbox', { name: '物流单号' })).toBeVisible()
  await press(page, '保存')
}

/**
 * Resolves to a function that lets the request go on. Until it is called, the shipment is still
 * under way.
 */
const shipWithDelay = (page: Page) =>
  delayRequest(page, 'plqCenterOrderSend', () => shipRemaining(page))

/**
 * Each ships goods and ends on the deliveries of the order, which do not show this shipment yet. The returned function
 * lets the missing response arrive.
 */
const unnoticedShipments: [
  what: string,
  ship: (page: Page, server: Server) => Promise<() => unknown>,
][] = [
  [
    'the response was lost and the order could not be loaded',
    async (page, server) => {
      // Each fault applies to one call, so the order can be loaded normally the next time.
      const lost = { times: 1, lost: true } as const
      await server.setFaults(
        { method: 'plqCenterOrderSend', ...lost },
        { method: 'getBillEdit', ...lost },
      )
      await shipRemaining(page)
      await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
      // The press runs inside awaitResponse, so the failed attempt to load the order is over
      // before the scenario ends.
      await awaitResponse(page, 'getBillEdit', () => press(page, '返回'))
      // Both responses are lost for good, so there is nothing left to let through.
      return () => {}
    },
  ],
  [
    'the order takes long to load',
    async (page, server) => {
      const response = await server.holdResponse('getBillEdit')
      await shipRemaining(page)
      await response.waitForRequest()
      return response.release
    },
  ],
  [
    'the page was left while the shipment was still being sent',
    async (page) => {
      const sendRequest = await shipWithDelay(page)
      await goBack(page)
      return sendRequest
    },
  ],
]

for (const [what, ship] of unnoticedShipments)
  test(`goods are not shipped twice if ${what}`, async ({ page, server }) => {
    await openUnshippedGoods(page)
    const completeShipment = await ship(page, server)

    // Opens the goods again from the outdated page. This has to happen before the shipment
    // completes, because the cell disappears afterwards.
    await unshippedGoods(page).click()
    await completeShipment()
    await expect(unshippedGoods(page)).toHaveCount(0)
    await expect(topPage(page).getByRole('heading')).toHaveText('出库/发货记录')
    await expect(topPage(page).getByRole('button', { name: '确认收货' })).toHaveCount(2)
    // Counted last, when the page shows the new state, so a second shipment sent on the way would
    // be included.
    expect(await server.requests('plqCenterOrderSend')).toHaveLength(1)
  })

test('a second tap while goods are being shipped does not open another page', async ({
  page,
  server,
}) => {
  await openUnshippedGoods(page)
  const response = await server.holdResponse('plqCenterOrderSend')
  await shipRemaining(page)
  await response.waitForRequest()
  // The first shipment is still unanswered here. A page opened by this press would lie on top and
  // fail the check of the heading.
  await press(page, '保存')
  await response.release()
  await expect(topPage(page).getByRole('heading')).toHaveText('出库/发货记录')
  await expect(unshippedGoods(page)).toHaveCount(0)
})

const DONE = '操作成功！'

test('the goods left of an order can be shipped in parts', async ({ page, server }) => {
  await openUnshippedGoods(page)
  // One quantity is lowered, so something remains and the cell is still there for a second
  // shipment. Two requests are right in this case.
  await topPage(page).getByRole('button', { name: '减少' }).first().click()
  await shipRemaining(page)
  await expect(topPage(page).getByRole('heading')).toHaveText('出库/发货记录')
  await unshippedGoods(page).click()
  await shipRemaining(page)
  await expect(unshippedGoods(page)).toHaveCount(0)
  expect(await server.requests('plqCenterOrderSend')).toHaveLength(2)
})

test('goods entered again while they are being shipped are not shipped twice', async ({
  page,
  server,
}) => {
  await openUnshippedGoods(page)
  const sendRequest = await shipWithDelay(page)
  // Waiting for each heading makes sure that one page has closed before the next step back. The
  // last one is the list, from which the order is opened again.
  for (const heading of ['出库/发货记录', '订货单', '订货单列表']) {
    await goBack(page)
    await expect(topPage(page).getByRole('heading')).toHaveText(heading)
  }
  await openUnshippedOfOrder(page)
  await shipRemaining(page)
  // The message may come only once the delayed first request goes out. The second attempt adds no
  // request of its own.
  await expectMessage(page, DONE, sendRequest)
  await expect(topPage(page).getByRole('heading')).toHaveText('出库/发货记录')
  await expect(unshippedGoods(page)).toHaveCount(0)
  expect(await server.requests('plqCenterOrderSend')).toHaveLength(1)
})

test('only the user who has shipped goods is told of it, also after a sign-out', async ({
  page,
  server,
}) => {
  const signInAs = async (name: string, person: string) => {
    await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
    await submitLogin(page, name)
    await expectUser(page, person)
  }
  await openUnshippedGoods(page)
  const response = await server.holdResponse('plqCenterOrderSend')
  await shipRemaining(page)
  await response.waitForRequest()
  await signInAs(CLERK, '陈小明')
  await expect.poll(() => openPageNames(page)).toEqual(['main'])
  await response.release()
  // A check for a missing message passes at once, so the released response must have been dealt
  // with first.
  await waitUntilSettled(page)
  await expect(page.getByText(DONE)).toHaveCount(0)
  // The message is kept for the user who shipped the goods and appears when that user signs in
  // again.
  await expectMessage(page, DONE, () => signInAs(ADMIN, '李建国'))
})
