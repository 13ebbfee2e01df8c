/*
 * Tests the list pages: loading in pages of 30, retrying, searching, filtering, class levels,
 * pickers and the stack of open pages. Most goods tests start with `openGoodsList`, which waits
 * for the first 30 rows, so a later count of 60 means that exactly one more page has arrived.
 * Requests recorded by the server show which page and filter were asked for. The picker test
 * passes its result from the browser to the test through `window.picked`.
 */
import type { Page } from '@playwright/test'
import {
  expect,
  goBack,
  openPage,
  scrollToEnd,
  search,
  signIn,
  skipListPauses,
  test,
  topPage,
  waitUntilSettled,
  type Server,
} from './client'

const GOODS = { page: 'basicList', basictype: 308 }
const rows = (page: Page) => topPage(page).locator('.ware-row')

async function openGoodsList(page: Page) {
  await signIn(page)
  // The first page has to be shown before another one is opened on top of it.
  await expect(page.getByRole('tablist')).toBeVisible()
  await openPage(page, GOODS)
  await expect(rows(page)).toHaveCount(30)
}

const scrollGoodsToEnd = (page: Page) => scrollToEnd(topPage(page).locator('.lx-form'))

/** Scrolls to the end of the goods, where the next page fails to load. Returns the retry button. */
async function failToLoad(page: Page, server: Server) {
  // The fault applies once, so the next attempt to load the same page succeeds. It has to be set
  // after the first 30 rows have arrived, or it would hit their request.
  await server.setFaults({ method: 'getPageData', times: 1, error_code: -5, msg: '服务器繁忙！' })
  await scrollGoodsToEnd(page)
  const retry = topPage(page).getByText('加载失败，点击重试')
  // The retry text stands below the last row and may lie outside the visible part after the
  // scroll.
  await retry.scrollIntoViewIfNeeded()
  return retry
}

test('goods are loaded page by page, and a page that failed can be loaded again', async ({
  page,
  server,
}) => {
  await openGoodsList(page)
  const retry = await failToLoad(page, server)
  await expect(rows(page)).toHaveCount(30)
  await retry.click()
  await expect(rows(page)).toHaveCount(60)
  // The row count alone would also be 60 if the first page had been added twice. A set drops
  // duplicates, so 60 different names prove that the second page brought 30 new goods.
  const codes = await rows(page).locator('.lx-ware__name').allTextContents()
  expect(new Set(codes).size).toBe(60)
})

test('the next page is loaded before the end of the list is reached', async ({ page, server }) => {
  await skipListPauses(page)
  await openGoodsList(page)
  // A distance of 0 is the very end. With a content height of 3000 and a visible height of 600, a
  // distance of 160 scrolls to 3000 - 600 - 160 = 2240.
  const scrollToDistanceFromEnd = (distance: number) =>
    topPage(page)
      .locator('.lx-form')
      .evaluate(
        (form, to) => form.scrollTo(0, form.scrollHeight - form.clientHeight - to),
        distance,
      )
  await scrollToDistanceFromEnd(160)
  // Nothing visible marks a page that is not loaded, so the test waits for the client to come to
  // rest. The last request then still has to be the one for page 0. The loading point thus lies
  // between 160 and 60 pixels from the end.
  await waitUntilSettled(page)
  expect((await server.sourceRequests()).at(-1)).toMatchObject({ pageid: 0 })
  await scrollToDistanceFromEnd(60)
  await expect(rows(page)).toHaveCount(60)
})

test('scrolling to the end again retries a failed page, and a new search starts at the top', async ({
  page,
  server,
}) => {
  await openGoodsList(page)
  const retry = await failToLoad(page, server)
  const scroller = topPage(page).locator('.lx-form')
  // Moves away from the end without pressing the retry text, so that the scroll below is what
  // loads the failed page again.
  await scroller.evaluate((form) => form.scrollTo(0, 0))
  await expect(retry).not.toBeInViewport()
  await scrollGoodsToEnd(page)
  await expect(rows(page)).toHaveCount(60)

  // Leaves the top first. If the list already stood at 0, the check after the search would pass
  // without the search having moved it.
  await scrollGoodsToEnd(page)
  await search(page, '水')
  await expect.poll(() => scroller.evaluate((form) => form.scrollTop)).toBe(0)
  await expect(rows(page).first()).toBeInViewport()
})

test('a slow page is not mixed into the results of a newer search, and pinyin initials find goods', async ({
  page,
  server,
}) => {
  await openGoodsList(page)
  // Holds the second page of the unfiltered goods, so that it arrives after the results of the
  // search that follows.
  const response = await server.holdResponse('getPageData')
  await scrollGoodsToEnd(page)
  await response.waitForRequest()
  // These are the pinyin initials of 矿泉水, so rows without that word can only come from the older,
  // unfiltered list.
  await topPage(page).getByRole('searchbox').fill('kqs')
  await topPage(page).getByRole('button', { name: '搜索' }).click()
  const otherGoods = rows(page).filter({ hasNotText: '矿泉水' })
  // Waits until the search results have replaced the old rows. The same check after the release
  // then shows that the late page was dropped.
  await expect(otherGoods).toHaveCount(0)
  await response.release()
  await expect(otherGoods).toHaveCount(0)
  // An empty list would also contain no other goods, so at least one match has to be visible.
  await expect(rows(page).first()).toBeVisible()
})

test('a filter narrows the list, and a search without results says so', async ({
  page,
  server,
}) => {
  await openGoodsList(page)
  await topPage(page).getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: /^状态/ }).click()
  await topPage(page).getByRole('radio', { name: '停用' }).click()
  await expect(page.getByRole('button', { name: /^状态/ })).toContainText('停用')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(rows(page)).not.toHaveCount(30)
  // A changed filter has to start again at page 0. Continuing with the next page would skip the
  // first matches.
  expect((await server.sourceRequests()).at(-1)).toMatchObject({ isstop: 1, pageid: 0 })
  await search(page, '没有这种商品')
  await expect(topPage(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
  await topPage(page).getByRole('button', { name: '清空' }).click()
  await expect(rows(page).first()).toBeVisible()
})

test('a step back leads up one level of classes, and closes the page at the top level', async ({
  page,
}) => {
  await openGoodsList(page)
  // Opened on top of the goods list, which is what the last step back has to reveal.
  await openPage(page, { page: 'basicList', basictype: 1001, subtype: 308 })
  const names = topPage(page).locator('.basic-list__name')
  const openSubclasses = (name: string) =>
    topPage(page)
      .locator('.basic-list__row', { hasText: name })
      .getByRole('button', { name: '下级分类' })
      .click()
  await expect(names.first()).toHaveText('饮料')
  await openSubclasses('食品')
  await expect(names.first()).toHaveText('休闲零食')
  await openSubclasses('粮油调味')
  // With an array, the whole list has to match in number and order, so this level holds exactly
  // these two classes.
  await expect(names).toHaveText(['米面粮油', '调味品'])
  const back = topPage(page).getByRole('button', { name: '返回' })
  // Two classes were entered, 食品 and then 粮油调味. The first two steps back undo these one at a time,
  // and the third closes the page.
  await back.click()
  await expect(names.first()).toHaveText('休闲零食')
  await back.click()
  await expect(names.first()).toHaveText('饮料')
  await back.click()
  await expect(rows(page)).toHaveCount(30)
})

test('a picker returns the chosen record, and nothing when it is left', async ({ page }) => {
  await openGoodsList(page)
  // The promise of `openPage` settles when the picker closes, so it is not awaited here. Awaiting
  // it would block the test before it could choose a row. The outcome is stored on `window` and
  // read later.
  const openPicker = () =>
    page.evaluate(() => {
      const { openPage } = window.lxapp!
      const param = { page: 'basicList', dyncMode: true, select: true, basictype: 306 }
      void openPage(param).then((result) => (window.picked = result?.data?.[0]?.name ?? 'nothing'))
    })
  await openPicker()
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库选择')
  // At the right edge, where a thumb taps.
  const row = topPage(page).locator('.basic-list__row', { hasText: '门店仓' })
  // The click lands 4 pixels inside the right edge, so the row has to react over its full width
  // and not just on its text.
  const { width } = (await row.boundingBox())!
  await row.click({ position: { x: width - 4, y: 10 } })
  await expect.poll(() => page.evaluate(() => window.picked)).toBe('门店仓')
  await openPicker()
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库选择')
  await goBack(page)
  // The first choice is still stored in `window.picked` until the second picker closes, so the
  // value has to change from 门店仓 to 'nothing'.
  await expect.poll(() => page.evaluate(() => window.picked)).toBe('nothing')
  await expect(rows(page)).toHaveCount(30)
})

test('the goods list is the same whether it is opened by its address or by a tile', async ({
  page,
}) => {
  await openGoodsList(page)
  // Taken before the navigation, which discards this page. Comparing the whole text catches a
  // difference in headings and rows, while the buttons are checked by name below.
  const textFromTile = await topPage(page).innerText()
  await page.goto('/?page=basicList&dync=1&basictype=308')
  await expect(rows(page)).toHaveCount(30)
  expect(await topPage(page).innerText()).toBe(textFromTile)
  for (const name of ['新增', '筛选'])
    await expect(topPage(page).getByRole('button', { name })).toBeVisible()
  await rows(page).first().click()
  await expect(topPage(page).getByRole('heading', { level: 1 })).toHaveText('商品编辑')
})

test('many pages can be opened and closed quickly, and after a reload pages still open and close', async ({
  page,
}) => {
  await openGoodsList(page)
  // Counts the registered event handlers. A page that closes without removing its own would leave
  // the count higher than before.
  const countHandlers = () => page.evaluate(() => window.lxapp!.event._handlers.size)
  const before = await countHandlers()
  await page.evaluate(async () => {
    const { openPage, view } = window.lxapp!
    // With the first page and the goods list, ten more make 12. Seven steps back leave 5, and the
    // page of departments makes 6. The four steps back after this block leave 2, so the goods list
    // is on top again.
    for (let count = 0; count < 10; count++)
      void openPage({ page: 'basicList', dyncMode: true, basictype: 306 })
    // Waiting for a resolved promise runs pending promise callbacks but gives the browser no time
    // to draw or handle timers. Pages are therefore opened and closed faster than they can be
    // shown. The loop ends only because pages are added without a timer or a server response.
    while (view.main.pages.length < 12) await Promise.resolve()
    for (let count = 0; count < 7; count++) view.main.back()
    void openPage({ page: 'basicList', dyncMode: true, basictype: 302 })
  })
  await expect(topPage(page).getByRole('heading')).toHaveText('部门管理')
  for (let count = 0; count < 4; count++) await goBack(page)
  await expect(topPage(page).getByRole('heading')).toHaveText('商品管理')
  await expect.poll(countHandlers).toBe(before)

  await openPage(page, { page: 'basicList', basictype: 306 })
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库管理')
  await page.reload()
  await expect(page.getByRole('tablist')).toBeVisible()
  await openPage(page, { page: 'basicList', basictype: 302 })
  await expect(topPage(page).getByRole('heading')).toHaveText('部门管理')
  await goBack(page)
  await expect(page.getByRole('tablist')).toBeVisible()
})

declare global {
  interface Window {
    /**
     * Optional because it does not exist until the first picker has closed.
     */
    picked?: unknown
  }
}
