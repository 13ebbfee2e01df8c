/*
 * Checks that a quick second tap does not hit whatever the first one has brought under the finger,
 * and that deliberate taps still work. The tests measure where a button lies, often before
 * something covers it, and then click that point instead of the element. As the browser needs time
 * to show the new state, window.tapPause tells the page how many milliseconds to assume between
 * the taps. It is set just before the second tap and, where more taps follow, cleared afterwards.
 */
import type { Locator, Page } from '@playwright/test'
import { openBill, pickRecord, press, saveBill, scanGoods } from './billPage'
import {
  barcodeOf,
  expect,
  loginButton,
  openPage,
  openPageNames,
  openTab,
  signIn,
  test,
  topPage,
} from './client'

/**
 * In pixels from the top left corner of the visible area, as boundingBox reports them and
 * mouse.click expects them. A point is outdated once the page scrolls.
 */
interface Point {
  x: number
  y: number
}

async function middleOf(target: Locator): Promise<Point> {
  // The element has to be visible, since boundingBox gives null otherwise. A box at x = 10 with a
  // width of 80 has its middle at 50.
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Taps a point twice, so fast that nobody could notice that the first tap has brought `target` there. */
async function tapTwice(page: Page, { x, y }: Point, target: Locator) {
  await page.mouse.click(x, y)
  // Waits, without clicking, until the target can receive a click. A second tap sent earlier could
  // miss it, and the test would pass without proving anything.
  await target.click({ trial: true })
  await page.evaluate(() => void (window.tapPause = 200))
  await page.mouse.click(x, y)
  // Later clicks would otherwise also count as coming 200 ms after the previous one.
  await page.evaluate(() => void (window.tapPause = undefined))
}

const lines = (page: Page) => topPage(page).locator('.goods-line')

test('a second tap on "完成" does not post the bill, and one on "删除" does not delete a second row', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  for (const number of [1, 4, 5]) await scanGoods(page, barcodeOf(number))

  const postButton = topPage(page).getByRole('button', { name: '记账' })
  // Measured while the button is free. The keypad opened below covers it, and "完成" then lies at
  // this point.
  const point = await middleOf(postButton)
  await lines(page).last().getByRole('button', { name: '数量' }).click()
  await press(page, '5')
  await press(page, '5')
  await tapTwice(page, point, postButton)
  await expect(lines(page).last().getByRole('button', { name: '数量' })).toHaveText(/^55/)

  await lines(page).first().scrollIntoViewIfNeeded()
  const deleteButton = lines(page).first().getByRole('button', { name: '删除' })
  // The locator means the first row at each use. After the first tap it finds the button of the
  // row that has moved up, which is where a second tap would delete again.
  await tapTwice(page, await middleOf(deleteButton), deleteButton)
  await expect(lines(page)).toHaveCount(2)
  await saveBill(page)
  const [{ data }, ...more] = await server.requests('kvsaSaveBill')
  // An array matches only with the same length, so exactly two rows were saved and the second has
  // the typed 55. The empty list below rules out another save.
  expect(data).toMatchObject({ detail: [{}, { quantity: 55 }] })
  expect(more).toEqual([])
})

test('a tap right after the details of a row were closed reaches the page below', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  for (const number of [1, 4, 5]) await scanGoods(page, barcodeOf(number))
  const quantity = lines(page).last().getByRole('button', { name: '数量' })
  /** Opens and closes the details of the first row, and taps `target` 100 ms later. */
  const tapAfterDetails = async (target: Locator) => {
    await lines(page).first().scrollIntoViewIfNeeded()
    // Measured before the details cover the target. The mouse then clicks the bare point, as a
    // click on the locator would wait until nothing covers it.
    const { x, y } = await middleOf(target)
    await lines(page).first().getByRole('button', { name: '详情' }).click()
    await press(page, '关闭')
    await page.evaluate(() => void (window.tapPause = 100))
    await page.mouse.click(x, y)
    await page.evaluate(() => void (window.tapPause = undefined))
  }
  // The details cover this field.
  await tapAfterDetails(quantity)
  await press(page, '5')
  await expect(quantity).toHaveText(/^5/)
  await press(page, '完成')
  // Only the dark area above the details covers this button.
  await tapAfterDetails(topPage(page).getByRole('button', { name: '设置' }))
  await expect(page.getByRole('switch').first()).toBeVisible()
})

test('a second tap anywhere on "完成" does not reach the button below the closed sheet', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await press(page, '添加商品')
  await topPage(page).locator('.pick-ware .lx-ware__name').first().click()
  await press(page, '数量')
  const done = page.getByRole('button', { name: '完成' })
  const { x, y, width, height } = (await done.boundingBox())!
  // The two taps hit the same button near its upper and its lower edge. With a top at 600 and a
  // height of 50, they land at 610 and 640, so the protection must not depend on one exact spot.
  await page.mouse.click(x + width / 2, y + 10)
  await page.evaluate(() => void (window.tapPause = 150))
  await page.mouse.click(x + width / 2, y + height - 10)
  await page.evaluate(() => void (window.tapPause = undefined))
  await expect(done).toBeHidden()
  await expect(topPage(page).locator('.ware-view')).toBeVisible()
})

test('a second tap on "确认收货" does not answer the question that the first one opens', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '订货列表')
  await topPage(page).locator('.bill-card', { hasText: '(待收货)' }).first().click()
  await topPage(page).getByRole('button', { name: '出库/发货记录' }).click()
  const receiveButton = topPage(page).getByRole('button', { name: '确认收货' })
  const question = page.locator('.van-dialog')
  const confirmButton = question.getByRole('button', { name: '确认' })

  // On some phones the button "确认" of the question appears right under the finger. Moves it there.
  await receiveButton.click()
  // Waits until the question has stopped moving, because its position is measured next.
  await confirmButton.click({ trial: true })
  const finger = await middleOf(receiveButton)
  const { x, y } = await middleOf(confirmButton)
  // Set up before cancelling, since that makes the client load the order again.
  const outdatedResponse = await server.holdResponse('getBillEdit')
  await question.getByRole('button', { name: '取消' }).click()
  await expect(question).toBeHidden()
  await outdatedResponse.waitForRequest()
  await page.addStyleTag({
    content: `.van-dialog { translate: ${finger.x - x}px ${finger.y - y}px }`,
  })

  await tapTwice(page, finger, confirmButton)
  await expect(question).toContainText('是否确认收货?')
  // Cancelling has started to load the order again. This response arrives late and must not bring back the old state.
  await confirmButton.click()
  await expect(page.getByText('收货成功！')).toBeVisible()
  expect(await server.requests('plqCenterOutOver')).toHaveLength(1)
  await outdatedResponse.release()
  await expect(topPage(page).getByText('已完成')).toBeVisible()
  await expect(receiveButton).toHaveCount(0)
})

test('an impatient second tap on goods types no digit into the sheet that has just opened', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  const sheet = topPage(page).locator('.ware-select')
  const quantity = sheet.getByRole('button', { name: '数量' })
  await topPage(page).locator('.lx-ware__name').first().click()
  // The sheet is opened once just to find out where the key lies, and is closed again before the
  // real attempt.
  const point = await middleOf(sheet.locator('[data-key="5"]'))
  await press(page, '关闭')
  await expect(sheet).toBeHidden()

  // The tapped goods lie where the key appears.
  const response = await server.holdResponse('getWareSelect')
  await page.mouse.click(point.x, point.y)
  await response.waitForRequest()
  await response.release()
  await expect(quantity).toBeVisible()
  // Too late for a double tap, but hardly later than the sheet.
  await page.evaluate(() => void (window.tapPause = 305))
  await page.mouse.click(point.x, point.y)
  await expect(quantity).toHaveText('0')
})

test('a double tap on the back button closes only one page', async ({ page }) => {
  await signIn(page)
  await openPage(page, { page: 'basicList', basictype: 306 })
  await openPage(page, { page: 'basicList', basictype: 302 })
  await expect(topPage(page).getByRole('heading')).toHaveText('部门管理')
  const backButton = topPage(page).getByRole('button', { name: '返回' })
  // The page may still be sliding in, so the button is measured only once it can be clicked.
  await backButton.click({ trial: true })
  await tapTwice(page, await middleOf(backButton), backButton)
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库管理')
  await backButton.click()
  await expect.poll(() => openPageNames(page)).toEqual(['main'])
})

test('a double tap counts once, even if a busy phone reports both touches before the first click', async ({
  page,
}) => {
  await signIn(page)
  await openPage(page, { page: 'basicList', basictype: 306 })
  await openPage(page, { page: 'basicList', basictype: 302 })
  const backButton = topPage(page).getByRole('button', { name: '返回' })
  await backButton.click({ trial: true })
  const { x, y } = await middleOf(backButton)
  const phone = await page.context().newCDPSession(page)
  // Sends raw touches through the browser's debugging protocol, which does not wait for the page
  // as a normal tap does. A touch that ends has no points left.
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: Point[]) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints })

  await page.evaluate(() => {
    // The page is blocked during the touches and could not be told the pause in between, so the
    // first touch sets it itself.
    window.addEventListener('pointerdown', () => void (window.tapPause = 200), { once: true })
    setTimeout(() => {
      // Keeps the page busy for a second, so that both touches queue up before it handles any
      // click. The timer lets evaluate return before the block begins.
      for (const end = Date.now() + 1000; Date.now() < end;);
    })
  })
  // The four events are sent in order without waiting for one another. Awaiting each would hold
  // the second touch back until the page responds again.
  const touches = [1, 2].flatMap(() => [touch('touchStart', [{ x, y }]), touch('touchEnd', [])])
  await Promise.all(touches)
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库管理')
  expect(await openPageNames(page)).toHaveLength(2)
})

test('a second tap does not reach a page that has just opened', async ({ page, server }) => {
  await signIn(page)
  await openTab(page, '我的')
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  // On some phones the sign-in button appears under the same finger.
  await loginButton(page).click({ trial: true })
  await page.evaluate(() => void (window.tapPause = 200))
  await loginButton(page).click()
  await page.evaluate(() => void (window.tapPause = undefined))
  // This one request comes from signIn at the beginning. The click just made adds none, and the
  // one after it brings the number to two.
  expect(await server.requests('login')).toHaveLength(1)
  await loginButton(page).click()
  await expect.poll(() => server.requests('login')).toHaveLength(2)
})
