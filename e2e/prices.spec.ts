import type { Page } from '@playwright/test'
import { expect, signIn, test, top } from './client'

/** Opens a page of the goods form with what it would be given, and answers with what comes back. */
async function openWith(page: Page, name: string, param: object) {
  await page.waitForFunction(() => window.lxapp?.isLogin)
  const result = page.evaluateHandle(
    ([page, param]) => ({ gone: window.lxapp!.openPage({ dyncMode: true, page, ...param }) }),
    [name, param] as const,
  )
  await expect(top(page).locator('.lx-submit-bar')).toBeVisible()
  return async () => (await result).evaluate(({ gone }) => gone)
}

const press = (page: Page, name: string) =>
  top(page).getByRole('button', { name, exact: true }).click()
const fold = (page: Page, name: string) => top(page).locator('details', { hasText: name })

test('a customer gets a price once, and loses it', async ({ page }) => {
  await signIn(page)
  const value = [
    { id: 5, basic_id: 1, name: '老主顾', price: 9 },
    { id: 6, basic_id: 2, name: '新主顾', price: 8 },
  ]
  const answer = await openWith(page, 'wareClientPrice', { value })
  const add = async () => {
    await press(page, '新增')
    await top(page).locator('.basic-list__name').first().click()
    await expect(top(page).locator('details')).toHaveCount(3)
  }
  await add()
  await expect(top(page).getByRole('textbox', { name: '客户价' })).toBeFocused()
  await page.keyboard.type('7.5')
  await add()
  await fold(page, '新主顾').click()
  await fold(page, '新主顾').getByRole('button', { name: '删除' }).click()
  await press(page, '确认')
  const { value: prices } = (await answer()) as { value: object[] }
  expect(prices).toEqual([
    value[0],
    expect.objectContaining({ name: expect.any(String), pricetype: 6, price: '7.5' }),
  ])
})
