/*
 * Checks how stacked pages close: what one step back removes, whose loading message stays, and
 * what becomes of a question asked during closing. Before each test the sign-in must be finished
 * and its loading message gone, so that later checks of that message concern the pages the test
 * opens. openLists stacks list pages from inside the browser, and the heading of the top page
 * tells which one is in front.
 */
import type { Page } from '@playwright/test'
import {
  expect,
  goBack,
  openPage,
  openPageNames,
  signIn,
  test,
  topPage,
  waitForHistory,
  waitForRedraw,
} from './client'

/**
 * Does not wait for the pages to load, which lets a test look at the loading message. The types
 * are passed as an argument because the inner function runs in the browser and cannot see the
 * test's variables.
 */
const openLists = (page: Page, ...basictypes: number[]) =>
  page.evaluate((types) => {
    for (const basictype of types)
      void window.lxapp!.openPage({ page: 'basicList', dyncMode: true, basictype })
  }, basictypes)
const heading = (page: Page) => topPage(page).getByRole('heading')
const loadingMessage = (page: Page) => page.locator('.van-toast--loading')

const STORES = 306
const DEPARTMENTS = 302

test.beforeEach(async ({ page }) => {
  await signIn(page)
  await expect(loadingMessage(page)).toBeHidden()
})

test('a step back closes what lies over a page first, then the page', async ({ page }) => {
  await openLists(page, STORES, DEPARTMENTS)
  await openPage(page, { page: 'billList', billtype: 15004 })
  await topPage(page).getByRole('button', { name: '筛选' }).click()
  const sheet = topPage(page).getByText('筛选条件')
  await topPage(page).getByRole('button', { name: '开始日期' }).click()
  const datePicker = page.getByText('确认', { exact: true })
  await expect(datePicker).toBeVisible()
  // The picker lies over the sheet, so it must go first. The unchanged heading shows that neither
  // step closed the page itself.
  for (const popup of [datePicker, sheet]) {
    await goBack(page)
    await expect(popup).toBeHidden()
    await expect(heading(page)).toHaveText('销售单列表')
  }
  await goBack(page)
  await expect(heading(page)).toHaveText('部门管理')
})

test('a page that is left while loading takes its loading message with it, but not that of the next page', async ({
  page,
  server,
}) => {
  // Both holds are in place before a page opens: the first catches the request of STORES, the
  // second that of DEPARTMENTS.
  const [first, second] = [
    await server.holdResponse('getPageData'),
    await server.holdResponse('getPageData'),
  ]
  await openLists(page, STORES)
  await expect(loadingMessage(page)).toBeVisible()
  await goBack(page)
  await expect(loadingMessage(page)).toBeHidden()
  await openLists(page, DEPARTMENTS)
  await expect(loadingMessage(page)).toBeVisible()
  // The second page must be waiting for its own response before the late one for the closed page
  // arrives.
  await second.waitForRequest()
  await first.release()
  await expect(loadingMessage(page)).toBeVisible()
  await second.release()
  await expect(loadingMessage(page)).toBeHidden()
  await expect(heading(page)).toHaveText('部门管理')
})

test('a question asked while a page closes stays open; one step back declines it, the next leaves the page', async ({
  page,
}) => {
  await openLists(page, STORES)
  await expect(heading(page)).toHaveText('仓库管理')
  await page.evaluate(() => {
    const { openPage, showAsk } = window.lxapp!
    const param = { page: 'basicList', dyncMode: true, select: true, basictype: 302 }
    // The promise is not returned, so evaluate does not wait for an answer. The answer stays
    // undefined until then, which tells a declined question from an open one.
    void openPage(param).then(async () => (window.answer = await showAsk('是否更换部门？')))
  })
  await expect(heading(page)).toHaveText('部门选择')
  await topPage(page).getByRole('button', { name: '返回' }).click()
  const question = page.getByText('是否更换部门？')
  // A question closed by the page's own step back could still be visible for a moment, so the
  // history and the drawing must settle first.
  await waitForHistory(page)
  await waitForRedraw(page)
  await expect(question).toBeVisible()
  await goBack(page)
  await expect(question).toBeHidden()
  await expect.poll(() => page.evaluate(() => window.answer)).toBe(false)
  expect(await openPageNames(page)).toEqual(['main', 'basicList'])
  await goBack(page)
  await expect.poll(() => openPageNames(page)).toEqual(['main'])
})

declare global {
  interface Window {
    answer?: boolean
  }
}
