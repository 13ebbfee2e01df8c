/*
 * Exercises the list of bills: its filters, its search, and what happens when a card is tapped.
 * Tests enter through openList, which signs in and opens the list for a state or type, then
 * compare the cards before and after an action. Choices in the filter panel must leave the cards
 * alone until the panel is confirmed or left by a tap beside it.
 */
import type { Page } from '@playwright/test'
import { CLERK, expect, expectMessage, openPage, search, signIn, test, topPage } from './client'

const cards = (page: Page) => topPage(page).locator('.bill-card')
/**
 * Searches the whole page, not just the top one. The exact match applies to strings; a pattern
 * such as /^仓库/ finds the button whatever value follows its caption.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click()
const openFilters = (page: Page) => topPage(page).getByRole('button', { name: '筛选' }).click()

async function openList(page: Page, param: object, name?: string) {
  await signIn(page, name)
  await openPage(page, { page: 'billList', ...param })
  await expect(cards(page).first()).toBeVisible()
}

/**
 * DONE and DRAFT are values for billstate, while SALE is one for billtype.
 */
const DONE = 1002
const DRAFT = 2
const SALE = 15004

test('filters apply once they are confirmed', async ({ page }) => {
  await openList(page, { billstate: DONE })
  await expect(topPage(page).getByRole('heading')).toHaveText('经营历程')
  await expect(cards(page)).toHaveCount(30)

  await openFilters(page)
  await press(page, /^单据类型/)
  await press(page, '采购单')
  await expect(page.getByRole('button', { name: /^单据类型/ })).toHaveText('单据类型采购单')
  await press(page, /^仓库/)
  const store = topPage(page).locator('.basic-list__name').first()
  const name = (await store.textContent())!
  await store.click()
  await expect(page.getByRole('button', { name: /^仓库/ })).toHaveText(`仓库${name}`)
  // Read before the confirmation: cards of other types must still be there although 采购单 is already
  // chosen.
  const unfiltered = await cards(page).allTextContents()
  expect(unfiltered.some((card) => !card.startsWith('采购单'))).toBe(true)

  await press(page, '确定')
  // The unfiltered list shows 30 cards, so fewer than 30 means that the filtered one has arrived.
  // Reading the texts earlier could catch the old cards.
  await expect.poll(() => cards(page).count()).toBeLessThan(30)
  for (const card of await cards(page).allTextContents()) expect(card).toMatch(/^采购单/)

  await openFilters(page)
  for (const [caption, all] of [
    ['仓库', '不限仓库'],
    ['单据类型', '不限单据类型'],
  ]) {
    await press(page, all)
    // With the limit lifted, the button falls back to its bare caption, for example from 单据类型采购单
    // to 单据类型.
    await expect(page.getByRole('button', { name: new RegExp(`^${caption}`) })).toHaveText(caption)
  }
  await press(page, '确定')
  await expect(cards(page)).toHaveCount(30)
})

test('a new date shows in the header at once, and applies after a tap beside the filters', async ({
  page,
}) => {
  await openList(page, { billtype: SALE, billstate: DONE })
  await expect(topPage(page).getByRole('heading')).toHaveText('销售单列表')
  const lastYear = String(new Date().getFullYear() - 1)
  await openFilters(page)
  await press(page, /^结束日期/)
  await page.getByRole('button', { name: lastYear, exact: true }).click()
  await press(page, '确认')
  await expect(topPage(page).locator('.filter-scope')).toContainText(`${lastYear}-`)
  // The header has the new date, but the cards are still the old 30.
  await expect(cards(page)).toHaveCount(30)
  // The date picker has to be gone first, or the tap could land on it instead of beside the
  // filters.
  await expect(page.getByRole('button', { name: '确认' })).toBeHidden()
  await page.touchscreen.tap(180, 60)
  await expect(topPage(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
})

test('drafts are listed separately from posted bills', async ({ page }) => {
  await openList(page, { billstate: DRAFT })
  await expect(topPage(page).getByRole('heading')).toHaveText('草稿单据')
  const drafts = await cards(page).locator('.bill-card__number').allTextContents()
  await press(page, '返回')
  await openPage(page, { page: 'billList', billstate: DONE })
  // The number of a draft must find nothing among the posted bills.
  await search(page, drafts[0])
  await expect(topPage(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
})

test('a bill of another user cannot be opened without the right to see it', async ({ page }) => {
  await openList(page, { billtype: SALE, billstate: DONE }, CLERK)
  // Picks a bill made by someone other than the clerk who is signed in.
  await cards(page).filter({ hasText: '制单人李建国' }).first().click()
  await expect(page.getByText('您没有查看他人单据权限！')).toBeVisible()
  await expect(topPage(page).getByRole('heading')).toHaveText('销售单列表')
})

test('for a bill type that phones cannot show, the user is asked to use a computer', async ({
  page,
}) => {
  await openList(page, { billtype: 15021, billstate: DONE })
  await cards(page).first().click()
  await expect(page.getByText('请在电脑端查看此单据！')).toBeVisible()
})

test('a recharge bill opens from the list', async ({ page }) => {
  await openList(page, { billstate: DONE })
  await search(page, 'CZ')
  await cards(page)
    .filter({ hasText: /^充值单/ })
    .first()
    .click()
  await expect(topPage(page).getByRole('heading')).toHaveText('充值单')
  await expect(topPage(page).getByRole('textbox', { name: '单据编号' })).toHaveValue(/^CZ/)
})

test('a draft posted from the list of drafts disappears from it', async ({ page }) => {
  await openList(page, { billstate: DRAFT })
  // This locator finds the first sale anew at each use. Once that draft is posted it would point
  // to another one, so the last check goes by the number.
  const sale = cards(page)
    .filter({ hasText: /^销售单/ })
    .first()
  const number = (await sale.locator('.bill-card__number').textContent())!
  await sale.click()
  await expect(topPage(page).getByRole('textbox', { name: '单据编号' })).toHaveValue(number)
  await press(page, '返回')
  await expect(sale).toContainText(number)

  await sale.click()
  await expectMessage(page, '保存成功！', () => press(page, '记账'))
  await expect(cards(page).first()).toBeVisible()
  await expect(cards(page).filter({ hasText: number })).toHaveCount(0)
})
