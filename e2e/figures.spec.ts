import type { Locator, Page } from '@playwright/test'
import { cell, pick, press, save, scan, type } from './billPage'
import { CLERK, expect, signIn, test, top } from './client'

/** What the sources of a page were asked for last. */
const asked = (requests: { data?: unknown }[]) =>
  requests
    .flatMap(({ data }) =>
      Object.values((data as { components: Record<string, Record<string, unknown>> }).components),
    )
    .at(-1)

async function openOverview(page: Page, name?: string) {
  await signIn(page, name)
  await page.getByRole('tab', { name: '报表' }).click()
  await page.getByRole('button', { name: '经营状况' }).click()
  await expect(top(page).getByRole('heading')).toHaveText('经营状况')
}

const block = (page: Page, name: string) => top(page).locator('.figure-block', { hasText: name })

test('the overview agrees with the board and with itself, for a period and a store', async ({
  page,
  server,
}) => {
  await signIn(page)
  const board = page.locator('.main-erp__figures dd').first()
  await expect(board).not.toHaveText('¥0.00')
  const today = await board.innerText()
  await page.getByRole('button', { name: '经营状况' }).click()
  await expect(top(page).locator('.manage-center__head strong')).toHaveText(today)
  await expect(block(page, '销售')).toContainText(today)

  await top(page).getByRole('button', { name: '近7天' }).click()
  const week = await top(page).locator('.figure-totals dd').first().innerText()
  await expect(block(page, '销售')).toContainText(week)
  expect(asked(await server.requests('getPageData'))).toMatchObject({ needhead: false })

  await top(page).getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '仓库' }).click()
  await top(page).getByText('门店仓').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(block(page, '销售')).not.toContainText(week)
  await expect(top(page).locator('.filter-scope')).toContainText('门店仓')
  await expect(top(page).locator('.figure-totals dd').first()).toHaveText(week)
})

test('a slow answer never stands under a period chosen later; a failure leaves the figures', async ({
  page,
  server,
}) => {
  await openOverview(page)
  const month = await top(page).locator('.figure-totals dd').last().innerText()
  await server.order({ method: 'getPageData', times: 1, delay: 1500 })
  await top(page).getByRole('button', { name: '昨日' }).click()
  await top(page).getByRole('button', { name: '近30天' }).click()
  await expect(block(page, '销售')).toContainText(month)
  await page.waitForTimeout(1700)
  await expect(block(page, '销售')).toContainText(month)

  await server.order({ method: 'getPageData', times: 1, error_code: -5, msg: '服务器繁忙！' })
  await top(page).getByRole('button', { name: '今日' }).click()
  await expect(page.getByText('服务器繁忙！')).toBeVisible()
  await expect(block(page, '销售')).toContainText(month)
})

test('the overview is open to all, the statistics behind it need their right', async ({ page }) => {
  await openOverview(page, CLERK)
  await block(page, '采购').click()
  await expect(page.getByText('您没有使用此功能的权限！')).toBeVisible()
})

/** The number in a text, its sign and blanks left out. */
async function amount(figure: Locator) {
  await expect(figure).toContainText(/\d/)
  return parseFloat((await figure.innerText()).replace(/[^\d.]/g, ''))
}

/** Today's sales and what is owed, wherever they are told. */
async function salesEverywhere(page: Page, customer: string) {
  const open = async (entry: string) => {
    await page.getByRole('tab', { name: '报表' }).click()
    await page.getByRole('button', { name: entry }).click()
  }
  const total = (place: number) => top(page).locator('.figure-totals dd').nth(place)
  const back = () => press(page, '返回')
  const search = async (text: string) => {
    await top(page).getByRole('searchbox').fill(text)
    await press(page, '搜索')
    await expect(top(page).locator('.figure-row')).toHaveCount(1)
  }

  await page.getByRole('tab', { name: '销售' }).click()
  const tab = await amount(top(page).locator('.entry-panel__figures b').last())
  await page.getByRole('tab', { name: '首页' }).click()
  const board = await amount(top(page).locator('.main-erp__figures dd').first())
  await open('经营状况')
  const head = await amount(top(page).locator('.manage-center__head strong'))
  const period = await amount(block(page, '销售').locator('b').nth(2))
  await back()
  await open('销售报表')
  const statistics = await amount(total(1))
  await back()
  await open('应收查询')
  await search(customer)
  const owed = await amount(top(page).locator('.figure-row b').nth(1))
  expect(await amount(total(0))).toBe(owed)
  await back()
  return { tab, board, head, period, statistics, owed }
}

test('an unpaid sale counts the same in board, tab, overview, statistics and receivables', async ({
  page,
}) => {
  await signIn(page)
  await press(page, '销售单')
  await pick(page, '客户')
  const customer = await cell(page, '客户').locator('.lx-cell__value').innerText()
  await page.goBack()
  const before = await salesEverywhere(page, customer)
  const { tab } = before
  expect(before).toMatchObject({ board: tab, head: tab, period: tab, statistics: tab })

  await page.getByRole('tab', { name: '首页' }).click()
  await press(page, '销售单')
  await pick(page, '客户')
  await scan(page, '6900000000097')
  await type(page, '数量', '37')
  await type(page, '单价', '12.34')
  await save(page)

  const after = await salesEverywhere(page, customer)
  for (const [place, sum] of Object.entries(after))
    expect.soft(sum, place).toBeCloseTo(before[place as keyof typeof before] + 456.58)

  await page.getByRole('button', { name: '销售报表' }).click()
  await top(page).locator('.figure-row', { hasText: customer }).click()
  await expect(top(page).getByRole('heading')).toHaveText('销售单列表')
  await expect(top(page).locator('.filter-scope')).toContainText(customer)
  await expect(top(page).locator('.bill-card').first()).toContainText('¥456.58')
})
