import type { Page } from '@playwright/test'
import { expect, open, top } from './client'

/** What staff do in the list of goods and on the page of a ware. */

export const wareRow = (page: Page, text: string) =>
  top(page).locator('.ware-row', { hasText: text })

export async function openGoods(page: Page) {
  await open(page, { page: 'basicList', basictype: 308 })
  await expect(wareRow(page, 'SP0001')).toBeVisible()
}

/** Opens a section of the page by its title. */
export const openFold = (page: Page, title: string) =>
  top(page).locator('summary', { hasText: title }).click()

export async function saveWare(page: Page) {
  await top(page).locator('.lx-header').getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('保存成功！')).toBeVisible()
}
