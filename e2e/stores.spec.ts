/*
 * Sells goods after changing the store on the bill and compares the stock before and after. The
 * stock is read through the stock list, so the test relies on what a user would see.
 */
import type { Page } from '@playwright/test'
import { openBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import { expect, openTab, search, signIn, test, topPage } from './client'

const WATER = { code: 'SP0001', barcode: '6900000000097' }

/** The stock of the water in each store, as the stock list shows it. */
async function readStock(page: Page) {
  const stock: Record<string, number> = {}
  for (const store of ['主仓库', '门店仓']) {
    await openTab(page, '库存')
    await page.getByRole('button', { name: '库存查询' }).click()
    await press(page, '筛选')
    await topPage(page).locator('.lx-param button', { hasText: '仓库' }).click()
    await topPage(page).locator('.basic-list__name', { hasText: store }).click()
    await press(page, '确定')
    await search(page, WATER.code)
    // Waits until the search leaves one row, because the text is read once and might otherwise
    // belong to other goods.
    await expect(topPage(page).locator('.figure-row')).toHaveCount(1)
    const row = (await topPage(page).locator('.figure-row').textContent())!
    // parseFloat stops at the unit: "库存: 120瓶" gives 120.
    stock[store] = parseFloat(row.split('库存:')[1])
    await press(page, '返回')
  }
  return stock
}

test('goods leave the store chosen on the bill, also if it is changed after they were added', async ({
  page,
}) => {
  await signIn(page)
  const before = await readStock(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await pickRecord(page, '出库仓库', '主仓库')
  await scanGoods(page, WATER.barcode)
  await typeOnKeypad(page, '数量', '7')
  await pickRecord(page, '出库仓库', '门店仓')
  await expect(topPage(page).locator('.goods-line')).not.toContainText('仓库')
  await saveBill(page)
  // Comparing both stores also proves that the first one lost nothing: 50 and 20 must become 50
  // and 13.
  expect(await readStock(page)).toEqual({ ...before, 门店仓: before['门店仓'] - 7 })
})
