import type { Page } from '@playwright/test'
import { expect, openPage, topPage } from './client'

/** What staff do in the list of goods and on the page of a ware. */

export const wareRow = (page: Page, text: string) =>
  topPage(page).locator('.ware-row', { hasText: text })

export async function openGoodsList(page: Page) {
  await openPage(page, { page: 'basicList', basictype: 308 })
  await expect(wareRow(page, 'SP0001')).toBeVisible()
}

/** Opens a section of the page by its title. */
export const openSection = (page: Page, title: string) =>
  topPage(page).locator('summary', { hasText: title }).click()

export async function saveWare(page: Page) {
  await topPage(page).locator('.lx-header').getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('保存成功！')).toBeVisible()
}
