import type { Page } from '@playwright/test'
import { expect, expectMessage, openPage, scanBarcode, topPage } from './client'

/** What staff do on the page of a bill. */

export const press = (page: Page, name: string) =>
  topPage(page).getByRole('button', { name, exact: true }).click()
export const cell = (page: Page, title: string) =>
  topPage(page).locator('.lx-cell', { hasText: title }).last()

export const total = (page: Page, caption: string) =>
  topPage(page).locator('.bill-totals div', { hasText: caption })

/** Waits until a bill is loaded. Before that, its page does not react. */
const waitForBill = (page: Page) =>
  expect(topPage(page).getByRole('textbox', { name: '单据编号' })).not.toHaveValue('')

/** Opens a new bill by the tile with this name. */
export async function openNewBill(page: Page, tile: string) {
  await press(page, tile)
  await waitForBill(page)
}

/** Opens a new bill, or the saved one with this `billid`. */
export async function openBill(
  page: Page,
  param: { page: string; billtype: number; billid?: number },
) {
  await openPage(page, param)
  await waitForBill(page)
}

/** Opens the list behind a cell and picks the record with this name, or the first one. */
export async function pickRecord(page: Page, title: string, name?: string) {
  await cell(page, title).click()
  const rows = topPage(page).locator('.basic-list__name')
  await (name ? rows.getByText(name, { exact: true }) : rows.first()).click()
  await expect(cell(page, title)).toBeVisible()
}

export async function scanGoods(page: Page, barcode: string) {
  const rows = await topPage(page).locator('.goods-line').count()
  await press(page, '扫码枪')
  await scanBarcode(page, barcode)
  await expect(topPage(page).locator('.goods-line')).toHaveCount(rows + 1)
}

/** Types on the keypad into the last field with this name. */
export async function typeOnKeypad(page: Page, name: string, keys: string) {
  await topPage(page).getByRole('button', { name, exact: true }).last().click()
  for (const key of keys) await press(page, key)
  await press(page, '完成')
}

export async function saveBill(page: Page, button = '记账') {
  await expectMessage(page, '保存成功！', () => press(page, button))
  await expect(topPage(page).locator('.lx-bill')).toHaveCount(0)
}
