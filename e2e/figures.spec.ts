import type { Page } from '@playwright/test'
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
