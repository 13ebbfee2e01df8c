import type { Page } from '@playwright/test'
import { expect, signIn, test, top } from './client'

const cards = (page: Page) => top(page).locator('.bill-card')
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click()

/** Turns the wheel behind a filter. */
async function choose(page: Page, filter: string, name: string) {
  await press(page, new RegExp(`^${filter}`))
  await page.getByRole('button', { name, exact: true }).last().click()
  await press(page, '确认')
  await expect(page.getByRole('button', { name: '确认' })).toBeHidden()
  await expect(page.getByRole('button', { name: filter })).toHaveText(filter + name)
}

test('orders open from their tile; state and payment narrow them once confirmed', async ({
  page,
}) => {
  await signIn(page)
  await press(page, '订货列表')
  await expect(top(page).getByRole('heading')).toHaveText('订货单列表')
  await expect(cards(page).first()).toContainText(/^订货单\(.+\)DH.*¥\d+\.\d\d\(.+\)/)

  await press(page, '筛选')
  await choose(page, '订单状态', '已完成')
  await choose(page, '付款状态', '未付款')
  await choose(page, '支付方式', '未选支付方式')
  await press(page, '确定')
  for (const card of await cards(page).allTextContents())
    expect(card).toMatch(/\(已完成\).*\(未付款\)/)

  await press(page, '筛选')
  await choose(page, '付款状态', '已付款')
  await press(page, '确定')
  await expect(top(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
})
