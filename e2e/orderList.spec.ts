/*
 * Covers the staff's list of orders and what can be done from it: filtering, approving, shipping,
 * receiving, and choosing a contact. `openOrder` signs in, opens the first order in a given state
 * and returns its number. Tests use this number to find the same card again after the state has
 * changed. Faults make responses disappear, to check that page and list still end up with the
 * state that the server has.
 */
import type { Page } from '@playwright/test'
import { cell, press } from './billPage'
import { CLERK, expect, signIn, test, topPage } from './client'

const cards = (page: Page) => topPage(page).locator('.bill-card')
/** Presses a button of the page, or of a dialog or sheet over it. */
const pressAnywhere = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).click()

/** Chooses a value on the wheel that a filter opens. */
async function chooseFilter(page: Page, filter: string, name: string) {
  // The row's label contains its current value too, so the filter name is matched only at the
  // start.
  const row = page.getByRole('button', { name: new RegExp(`^${filter}`) })
  await row.click()
  // The same text can occur on more than one button, for example as the value already shown in a
  // row. The wheel's entry is taken as the last of them.
  await page.getByRole('button', { name, exact: true }).last().click()
  await pressAnywhere(page, '确认')
  // The sheet has to be gone before the next button is pressed, or it could still cover the page.
  await expect(page.getByRole('button', { name: '确认' })).toBeHidden()
  await expect(row).toHaveText(filter + name)
}

/**
 * The parentheses are part of the search, so that the state is not found in other text on the
 * card.
 */
const ordersInState = (page: Page, state: string) => cards(page).filter({ hasText: `(${state})` })

/** Opens the first order in this state. Returns its number. */
async function openOrder(page: Page, state: string) {
  await signIn(page)
  await pressAnywhere(page, '订货列表')
  const order = ordersInState(page, state).first()
  // Read before the click, because afterwards another page is on top and the card no longer
  // belongs to it.
  const number = (await order.locator('.bill-card__number').textContent())!
  await order.click()
  await expect(topPage(page).getByRole('heading', { level: 1 })).toHaveText('订货单')
  return number
}

/** Waits until the list has orders, and all of them contain these texts. */
async function expectAll(page: Page, ...texts: string[]) {
  // Counts the cards that lack a text, which waits until the old results have gone. An empty list
  // would pass as well, so the next line also asks for a first card.
  for (const hasNotText of texts) await expect(cards(page).filter({ hasNotText })).toHaveCount(0)
  await expect(cards(page).first()).toContainText(texts[0])
}

test('orders are opened by their tile, and filtered by state and payment', async ({ page }) => {
  await signIn(page)
  await pressAnywhere(page, '订货列表')
  await expect(topPage(page).getByRole('heading')).toHaveText('订货单列表')
  await expect(cards(page).first()).toContainText(/^订货单\(.+\)DH.*¥\d+\.\d\d\(.+\)/)

  await pressAnywhere(page, '筛选')
  await chooseFilter(page, '付款状态', '部分付款')
  await pressAnywhere(page, '确定')
  await expectAll(page, '(部分付款)')

  await pressAnywhere(page, '筛选')
  await chooseFilter(page, '订单状态', '待出库')
  // The choice alone must not change the list. Orders in other states have to stay until 确定 is
  // pressed.
  await expect(cards(page).filter({ hasNotText: '(待出库)' })).not.toHaveCount(0)
  await pressAnywhere(page, '确定')
  // The payment filter from before is still set, so an order has to meet both conditions.
  await expectAll(page, '(待出库)', '(部分付款)')

  await pressAnywhere(page, '筛选')
  // The entry with the same name as the filter stands for no restriction, and choosing it removes
  // the filter.
  await chooseFilter(page, '付款状态', '付款状态')
  await pressAnywhere(page, '确定')
  // Orders with another payment state have to appear again, while the filter by order state stays
  // in force.
  await expect(cards(page).filter({ hasNotText: '(部分付款)' })).not.toHaveCount(0)
  await expectAll(page, '(待出库)')
})

test('a user without the right cannot open the orders', async ({ page }) => {
  await signIn(page, CLERK)
  await pressAnywhere(page, '订货列表')
  await expect(page.getByText('您没有使用此功能的权限！')).toBeVisible()
  await expect(topPage(page).getByRole('heading', { name: '订货单列表' })).toHaveCount(0)
})

test('a delivery is sent and received, and both the order and the list show it', async ({
  page,
  server,
}) => {
  const order = await openOrder(page, '待发货')
  // Counts what the server received, since a message on the page would not show whether a shipment
  // was sent twice.
  const countShipments = async () => (await server.requests('plqCenterOutSend')).length
  await topPage(page).getByRole('button', { name: '出库/发货记录' }).click()
  await press(page, '确认发货')
  await expect(page.getByText('是否确认发货?')).toBeVisible()
  await pressAnywhere(page, '取消')
  await expect(page.getByText('是否确认发货?')).toBeHidden()
  // Checked once the dialog has closed, so the cancelled shipment has had its chance to be sent.
  expect(await countShipments()).toBe(0)

  await press(page, '确认发货')
  await pressAnywhere(page, '确认')
  await expect(page.getByText('发货成功！')).toBeVisible()
  await expect(topPage(page).getByText('待收货')).toBeVisible()
  expect(await countShipments()).toBe(1)

  // The response is lost, and the order cannot be loaded again. So the page does not change, and the second tap finds
  // the delivery received.
  await server.setFaults(
    { method: 'plqCenterOutOver', times: 1, lost: true },
    { method: 'getBillEdit', times: 1, lost: true },
  )
  await press(page, '确认收货')
  await pressAnywhere(page, '确认')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await expect(topPage(page).getByText('待收货')).toBeVisible()
  await press(page, '确认收货')
  await pressAnywhere(page, '确认')
  await expect(page.getByText('收货成功！')).toBeVisible()
  await expect(topPage(page).getByText('已完成')).toBeVisible()
  // Two taps, but one request: the second tap has to discover that the delivery was already
  // received.
  expect(await server.requests('plqCenterOutOver')).toHaveLength(1)
  await expect(topPage(page).getByRole('button', { name: /^确认/ })).toHaveCount(0)

  const number = await topPage(page).locator('b').textContent()
  expect(number).toMatch(/^CK/)
  // Two pages are open over the list, the deliveries and the order, so it takes two steps back to
  // reach it.
  await press(page, '返回')
  await press(page, '返回')
  await expect(topPage(page).getByRole('heading')).toHaveText('订货单列表')
  await expect(cards(page).filter({ hasText: order })).toContainText('(已完成)')
})

test('an approval whose response was lost shows in the list after leaving the order', async ({
  page,
  server,
}) => {
  const order = await openOrder(page, '待审核')
  // The approval itself takes effect on the server, and only its response is missing. The order's
  // page cannot show that, so the list has to fetch the new state when the order is left.
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '审核')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '返回')
  await expect(cards(page).filter({ hasText: order })).toContainText('(待出库)')
})

test('an order shows its goods and its payments', async ({ page }) => {
  await openOrder(page, '待收货')
  await topPage(page).getByRole('button', { name: '商品清单' }).click()
  // The patterns have to match rows in this order, but further rows would be accepted.
  await expect(topPage(page).locator('.goods-list__row')).toContainText([
    /¥2\/瓶30瓶/,
    /6瓶/,
    /3瓶/,
  ])
  await press(page, '返回')
  await topPage(page).getByRole('button', { name: '付款记录' }).click()
  await expect(topPage(page).locator('.card')).toContainText([
    /应付金额¥102\.00已付金额¥102\.00未付金额¥0\.00/,
    /单据编号:SK.*付款金额:102付款状态:已完成/,
  ])
})

test('a contact of the customer can be chosen for a draft order', async ({ page, server }) => {
  // Held before the order is opened. `openOrder` can still finish, because the heading it waits
  // for is shown without the order's data.
  const order = await server.holdResponse('getBillEdit')
  await openOrder(page, '待审核')
  // The page is inert until the order is loaded, so the click has to wait.
  const click = cell(page, '收货信息').click()
  // Has to come before the click is awaited, as the click cannot finish while the page is inert.
  await order.release()
  await click
  await expect(topPage(page).getByRole('heading')).toHaveText('选择联系人')
  const contact = topPage(page).locator('.card button').first()
  await expect(contact).toBeVisible()
  // The selector takes the bold name and the spans that follow it under the same parent. They come
  // in document order, so the three values are name, phone number and place.
  const [name, tel, place] = await contact.locator('b, b ~ span').allTextContents()
  await contact.click()
  await expect(cell(page, '收货信息')).toContainText(`${name} ${tel} ${place}`)
})
