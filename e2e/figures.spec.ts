/*
 * Compares the amounts that the client shows in different places, and follows them through changes
 * of period, store, group and filter. Most figures arrive by getPageData, so the tests wait for a
 * response or for a recognisable text before they read a value to compare with later. The helpers
 * look inside the top page, which means that a test has to return with the right number of steps
 * before it reads the page below. Faults and held responses are set just before the tap whose
 * request they are meant for.
 */
import type { Locator, Page } from '@playwright/test'
import { cell, openNewBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import {
  CLERK,
  awaitResponse,
  expect,
  goBack,
  openTab,
  search,
  signIn,
  test,
  topPage,
} from './client'

async function openOverview(page: Page, name?: string) {
  await signIn(page, name)
  await openTab(page, '报表')
  await page.getByRole('button', { name: '经营状况' }).click()
  // The caller reads figures of the top page next, so the overview must really be on top by then.
  await expect(topPage(page).getByRole('heading')).toHaveText('经营状况')
}

const totals = (page: Page) => topPage(page).locator('.figure-totals dd')
const block = (page: Page, name: string) =>
  topPage(page).locator('.figure-block', { hasText: name })

test('the overview matches the first page and its own totals, by period and by store', async ({
  page,
  server,
}) => {
  await signIn(page)
  const board = page.locator('.main-erp__figures dd').first()
  // `textContent` reads at once and does not wait. Without this line the placeholder amount could
  // be taken for today's sales.
  await expect(board).not.toHaveText('¥0.00')
  const today = (await board.textContent())!
  await page.getByRole('button', { name: '经营状况' }).click()
  await expect(topPage(page).locator('.manage-center__head strong')).toHaveText(today)
  await expect(block(page, '销售')).toContainText(today)

  await topPage(page).getByRole('button', { name: '近7天' }).click()
  const week = (await totals(page).first().textContent())!
  await expect(block(page, '销售')).toContainText(week)
  // A change of period does not ask for the head again, whose amount of today stays valid
  // whichever period is chosen.
  expect((await server.sourceRequests()).at(-1)).toMatchObject({ needhead: false })

  await topPage(page).getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '仓库' }).click()
  await topPage(page).getByText('门店仓').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(block(page, '销售')).not.toContainText(week)
  await expect(topPage(page).locator('.filter-scope')).toContainText('门店仓')
  // The store filter narrows the sales block, while the first total still shows the amount that
  // was read before filtering.
  await expect(totals(page).first()).toHaveText(week)
})

test('a late response never replaces the figures of a newer period, and a failure keeps them', async ({
  page,
  server,
}) => {
  await openOverview(page)
  await expect(totals(page).last()).toContainText(/[1-9]/)
  // The last total is the one for 30 days. It serves as the expected text of the sales block for
  // the rest of the test.
  const month = (await totals(page).last().textContent())!
  const response = await server.holdResponse('getPageData')
  await topPage(page).getByRole('button', { name: '昨日' }).click()
  // The period may change only when the request for yesterday has reached the server. Otherwise
  // the hold could catch the request for 30 days instead.
  await response.waitForRequest()
  await topPage(page).getByRole('button', { name: '近30天' }).click()
  await expect(block(page, '销售')).toContainText(month)
  await response.release()
  await expect(block(page, '销售')).toContainText(month)

  await server.setFaults({ method: 'getPageData', times: 1, error_code: -5, msg: '服务器繁忙！' })
  // The failed period must leave the sales block with the amount for 30 days, not empty it.
  await topPage(page).getByRole('button', { name: '今日' }).click()
  await expect(page.getByText('服务器繁忙！')).toBeVisible()
  await expect(block(page, '销售')).toContainText(month)
})

test('all staff can open the overview, but the reports behind it need a right', async ({
  page,
}) => {
  await openOverview(page, CLERK)
  await block(page, '采购').click()
  await expect(page.getByText('您没有使用此功能的权限！')).toBeVisible()
})

/** The number that a figure shows, without sign and blanks. */
async function readNumber(figure: Locator) {
  // Waits for a digit, because an empty figure would give NaN. The pattern then keeps digits and
  // dots only, so `¥ -1,234.50` becomes 1234.5. Figures must be shown in full: the unit of `1.2万`
  // would be dropped and 1.2 returned.
  await expect(figure).toContainText(/\d/)
  return parseFloat((await figure.textContent())!.replace(/[^\d.]/g, ''))
}

/** Reads today's sales everywhere the client shows them, and what the customer owes. */
async function readSalesEverywhere(page: Page, customer: string) {
  const tap = (name: string) => page.getByRole('button', { name }).click()
  const open = async (entry: string) => {
    await openTab(page, '报表')
    // The tap is handed over as a function, so that waiting for the response can begin before the
    // request is sent. A figure left from an earlier visit is then not read in place of the new
    // one.
    await awaitResponse(page, 'getPageData', () => tap(entry))
  }
  const back = () => press(page, '返回')

  await awaitResponse(page, 'getPageData', () => openTab(page, '销售'))
  // Each place shows its figure at another position, hence the different indexes. They depend on
  // the order of the figures on those pages.
  const tab = await readNumber(topPage(page).locator('.entry-panel__figures b').last())
  await awaitResponse(page, 'getParams', () => openTab(page, '首页'))
  const board = await readNumber(topPage(page).locator('.main-erp__figures dd').first())
  await open('经营状况')
  const head = await readNumber(topPage(page).locator('.manage-center__head strong'))
  const period = await readNumber(block(page, '销售').locator('b').nth(2))
  await back()
  await open('销售报表')
  const statistics = await readNumber(totals(page).nth(1))
  await back()
  await open('应收查询')
  await search(page, customer)
  const owed = await readNumber(topPage(page).locator('.figure-row b').nth(1))
  // The list is narrowed to one customer by the search, so its total has to equal the debt in the
  // customer's row.
  expect(await readNumber(totals(page).first())).toBe(owed)
  await back()
  return { tab, board, head, period, statistics, owed }
}

test("an unpaid sale adds the same amount to all sales figures and to the customer's debt", async ({
  page,
}) => {
  await signIn(page)
  // This bill is opened only to learn the name of the customer that `pickRecord` picks, and is
  // left without saving. The debt must be read for the same customer before and after the sale.
  await openNewBill(page, '销售单')
  await pickRecord(page, '客户')
  const customer = (await cell(page, '客户').locator('.lx-cell__value').textContent())!
  await goBack(page)
  const before = await readSalesEverywhere(page, customer)
  const { tab } = before
  // `owed` is left out here: a customer's debt need not equal the sales of today. Only its
  // increase is compared below.
  expect(before).toMatchObject({ board: tab, head: tab, period: tab, statistics: tab })

  await openTab(page, '首页')
  await openNewBill(page, '销售单')
  await pickRecord(page, '客户')
  await scanGoods(page, '6900000000097')
  await typeOnKeypad(page, '数量', '37')
  // 37 pieces at 12.34 make 456.58, the amount that each figure has to grow by.
  await typeOnKeypad(page, '单价', '12.34')
  await saveBill(page)

  const after = await readSalesEverywhere(page, customer)
  // The loop covers the debt as well as the five sales figures. A soft expectation lets it go on
  // after a mismatch, so one run names each place that differs.
  for (const [place, sum] of Object.entries(after))
    expect.soft(sum, place).toBeCloseTo(before[place as keyof typeof before] + 456.58)

  // `readSalesEverywhere` ends on the reports tab with its last page closed, so this button can be
  // reached directly.
  await page.getByRole('button', { name: '销售报表' }).click()
  await topPage(page).locator('.figure-row', { hasText: customer }).click()
  await expect(topPage(page).getByRole('heading')).toHaveText('销售单列表')
  await expect(topPage(page).locator('.filter-scope')).toContainText(customer)
  await expect(topPage(page).locator('.bill-card').first()).toContainText('¥456.58')
})

const scope = (page: Page) => topPage(page).locator('.filter-scope')
const filterCell = (page: Page, title: string) =>
  topPage(page).locator('.lx-param button', { hasText: title })

test('groups and filters of a report change its rows and totals, and also apply to the bills behind it', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '销售报表')
  await topPage(page).getByRole('button', { name: '近30天' }).click()
  // Waits for an amount large enough to be shown in 万, as a sign that the 30 days have replaced
  // the first period. `allTextContents` would not wait by itself.
  await expect(totals(page).nth(1)).toContainText('万')
  const month = await totals(page).allTextContents()

  await press(page, '更多')
  await page.getByText('仓库销售统计').click()
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库销售统计')
  const rows = topPage(page).locator('.figure-row')
  await expect(rows).toHaveCount(2)
  // Grouping by store only divides the same sales differently: two rows, but unchanged totals.
  expect(await totals(page).allTextContents()).toEqual(month)

  await press(page, '筛选')
  // A report that is grouped by store offers no filter by store. The store is chosen by tapping
  // its row instead.
  await expect(filterCell(page, '仓库')).toHaveCount(0)
  await filterCell(page, '经手人').click()
  const person = topPage(page).locator('.basic-list__name').first()
  const name = (await person.textContent())!
  await person.click()
  await press(page, '确定')
  await expect(scope(page)).toContainText(name)
  // Shows that the filter has reached the figures, not just the text that describes it.
  await expect(totals(page).first()).not.toHaveText(month[0])
  expect((await server.sourceRequests()).at(-1)).toMatchObject({ basictype: 306, pageid: 0 })

  await rows.filter({ hasText: '门店仓' }).click()
  await expect(topPage(page).getByRole('heading')).toHaveText('销售单列表')
  // The list of bills must take over both conditions: the person from the filter and the store
  // from the tapped row.
  await expect(scope(page)).toContainText(name)
  await expect(scope(page)).toContainText('门店仓')
})

test('when a new period fails to load, a retry is offered and the old figures stay', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '销售报表')
  await expect(topPage(page).locator('.figure-row').first()).toBeVisible()
  const today = (await totals(page).first().textContent())!
  await server.setFaults({ method: 'getPageData', times: 1, error_code: -5, msg: '服务器繁忙！' })
  await topPage(page).getByRole('button', { name: '近30天' }).click()
  const retry = topPage(page).getByText('加载失败，点击重试')
  await expect(retry).toBeInViewport()
  // Checked while the failure is on screen: the figures of the first period remain until the retry
  // brings new ones.
  await expect(totals(page).first()).toHaveText(today)
  await retry.click()
  await expect(totals(page).first()).not.toHaveText(today)
  await expect(retry).toBeHidden()
})

test('the stock list matches the stock tab, can be filtered by store, and leads to the bills of its goods', async ({
  page,
}) => {
  await signIn(page)
  await openTab(page, '库存')
  const tab = topPage(page).locator('.entry-panel__figures b')
  await expect(tab.first()).toContainText('万')
  // Taken from the stock tab after its first figure has loaded. The list has to show the same two
  // texts, rounding included.
  const stockFigures = await tab.allTextContents()
  await page.getByRole('button', { name: '库存查询' }).click()
  await expect(totals(page).first()).toHaveText(stockFigures[0])
  await expect(totals(page).nth(1)).toHaveText(stockFigures[1])
  await expect(scope(page)).toHaveText('当前分类：全部分类当前仓库：全部仓库')

  await press(page, '筛选')
  await filterCell(page, '仓库').click()
  await topPage(page).locator('.basic-list__name', { hasText: '门店仓' }).click()
  await expect(scope(page)).toContainText('当前仓库：门店仓')
  // Picking a store changes the description at once, but the totals follow only after 确定.
  await expect(totals(page).first()).toHaveText(stockFigures[0])
  await press(page, '确定')
  await expect(totals(page).first()).not.toHaveText(stockFigures[0])

  const ware = topPage(page).locator('.figure-row').first()
  // Cuts the title at the first blank followed by a bracket, so `Tea (500g)` becomes `Tea`. The
  // next page is only expected to show the bare name.
  const name = (await ware.locator('.figure-row__title').textContent())!.replace(/ \(.*/, '')
  await ware.click()
  await expect(topPage(page).getByRole('heading')).toHaveText('经营历程')
  await expect(scope(page)).toContainText(name)
  await expect(scope(page)).toContainText('门店仓')
})
