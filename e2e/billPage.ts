import type { Page } from '@playwright/test'
import { expect, open, scanCode, told, top } from './client'

/** What staff do on the page of a bill. */

export const press = (page: Page, name: string) =>
  top(page).getByRole('button', { name, exact: true }).click()
export const cell = (page: Page, title: string) =>
  top(page).locator('.lx-cell', { hasText: title }).last()

export const total = (page: Page, caption: string) =>
  top(page).locator('.bill-totals div', { hasText: caption })

/** Waits until a bill is loaded. Before that, its page does not react. */
const billCame = (page: Page) =>
  expect(top(page).getByRole('textbox', { name: '单据编号' })).not.toHaveValue('')

/** Opens a new bill by the tile with this name. */
export async function tapBill(page: Page, tile: string) {
  await press(page, tile)
  await billCame(page)
}

/** Opens a new bill, or the saved one with this `billid`. */
export async function openBill(
  page: Page,
  param: { page: string; billtype: number; billid?: number },
) {
  await open(page, param)
  await billCame(page)
}

/** Opens the list behind a cell and picks the record with this name, or the first one. */
export async function pick(page: Page, title: string, name?: string) {
  await cell(page, title).click()
  const rows = top(page).locator('.basic-list__name')
  await (name ? rows.getByText(name, { exact: true }) : rows.first()).click()
  await expect(cell(page, title)).toBeVisible()
}

export async function scan(page: Page, code: string) {
  const rows = await top(page).locator('.goods-line').count()
  await press(page, '扫码枪')
  await scanCode(page, code)
  await expect(top(page).locator('.goods-line')).toHaveCount(rows + 1)
}

/** Types on the keypad into the last field with this name. */
export async function type(page: Page, name: string, keys: string) {
  await top(page).getByRole('button', { name, exact: true }).last().click()
  for (const key of keys) await press(page, key)
  await press(page, '完成')
}

export async function save(page: Page, how = '记账') {
  await told(page, '保存成功！', () => press(page, how))
  await expect(top(page).locator('.lx-bill')).toHaveCount(0)
}
