import type { Locator, Page } from '@playwright/test'
import { openBill, pick, press, save, scan } from './billPage'
import { expect, loginButton, open, openPages, signIn, test, top } from './client'

interface Place {
  x: number
  y: number
}

async function middleOf(target: Locator): Promise<Place> {
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Taps a point twice, so fast that nobody could notice that the first tap has brought `target` there. */
async function tapTwice(page: Page, { x, y }: Place, brought: Locator) {
  await page.mouse.click(x, y)
  await brought.click({ trial: true })
  await page.evaluate(() => void (window.hasty = true))
  await page.mouse.click(x, y)
  await page.evaluate(() => void (window.hasty = false))
}

const lines = (page: Page) => top(page).locator('.goods-line')

test('a second tap on "完成" does not post the bill, and one on "删除" does not delete a second row', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  for (const ware of [1, 4, 5]) await scan(page, String(6900000000000 + ware * 97))

  const post = top(page).getByRole('button', { name: '记账' })
  const place = await middleOf(post)
  await lines(page).last().getByRole('button', { name: '数量' }).click()
  await press(page, '5')
  await press(page, '5')
  await tapTwice(page, place, post)
  await expect(lines(page).last().getByRole('button', { name: '数量' })).toHaveText(/^55/)

  await lines(page).first().scrollIntoViewIfNeeded()
  const first = lines(page).first().getByRole('button', { name: '删除' })
  await tapTwice(page, await middleOf(first), first)
  await expect(lines(page)).toHaveCount(2)
  await save(page)
  const [{ data }, ...more] = await server.requests('kvsaSaveBill')
  expect(data).toMatchObject({ detail: [{}, { quantity: 55 }] })
  expect(more).toEqual([])
})

test('a second tap on "确认收货" does not answer the question that the first one opens', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '订货列表')
  await top(page).locator('.bill-card', { hasText: '(待收货)' }).first().click()
  await top(page).getByRole('button', { name: '出库/发货记录' }).click()
  const receive = top(page).getByRole('button', { name: '确认收货' })
  const question = page.locator('.van-dialog')
  const yes = question.getByRole('button', { name: '确认' })

  // On some phones the button "确认" of the question appears right under the finger. Moves it there.
  await receive.click()
  await yes.click({ trial: true })
  const finger = await middleOf(receive)
  const { x, y } = await middleOf(yes)
  const asItWas = await server.hold('getBillEdit')
  await question.getByRole('button', { name: '取消' }).click()
  await expect(question).toBeHidden()
  await asItWas.asked()
  await page.addStyleTag({
    content: `.van-dialog { translate: ${finger.x - x}px ${finger.y - y}px }`,
  })

  await tapTwice(page, finger, yes)
  await expect(question).toContainText('是否确认收货?')
  // Cancelling has started to load the order again. This response arrives late and must not bring back the old state.
  await yes.click()
  await expect(page.getByText('收货成功！')).toBeVisible()
  expect(await server.requests('plqCenterOutOver')).toHaveLength(1)
  await asItWas.release()
  await expect(top(page).getByText('已完成')).toBeVisible()
  await expect(receive).toHaveCount(0)
})

test('a double tap on the back button closes only one page', async ({ page }) => {
  await signIn(page)
  await open(page, { page: 'basicList', basictype: 306 })
  await open(page, { page: 'basicList', basictype: 302 })
  await expect(top(page).getByRole('heading')).toHaveText('部门管理')
  const back = top(page).getByRole('button', { name: '返回' })
  await back.click({ trial: true })
  await tapTwice(page, await middleOf(back), back)
  await expect(top(page).getByRole('heading')).toHaveText('仓库管理')
  await back.click()
  await expect.poll(() => openPages(page)).toEqual(['main'])
})

test('a double tap counts once, even if a busy phone reports both touches before the first click', async ({
  page,
}) => {
  await signIn(page)
  await open(page, { page: 'basicList', basictype: 306 })
  await open(page, { page: 'basicList', basictype: 302 })
  const back = top(page).getByRole('button', { name: '返回' })
  await back.click({ trial: true })
  const { x, y } = await middleOf(back)
  const phone = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: Place[]) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints })

  await page.evaluate(() => {
    window.addEventListener('pointerdown', () => void (window.hasty = true), { once: true })
    setTimeout(() => {
      for (const end = Date.now() + 1000; Date.now() < end;);
    })
  })
  const touches = [1, 2].flatMap(() => [touch('touchStart', [{ x, y }]), touch('touchEnd', [])])
  await Promise.all(touches)
  await expect(top(page).getByRole('heading')).toHaveText('仓库管理')
  expect(await openPages(page)).toHaveLength(2)
})

test('a second tap does not reach a page that has just opened', async ({ page, server }) => {
  await signIn(page)
  await page.getByRole('tab', { name: '我的' }).click()
  await top(page).getByRole('button', { name: '退出登录' }).click()
  // On some phones the sign-in button appears under the same finger.
  await loginButton(page).click({ trial: true })
  await page.evaluate(() => void (window.hasty = true))
  await loginButton(page).click()
  await page.evaluate(() => void (window.hasty = false))
  expect(await server.requests('login')).toHaveLength(1)
  await loginButton(page).click()
  await expect.poll(() => server.requests('login')).toHaveLength(2)
})
