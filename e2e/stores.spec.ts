import type { Page } from '@playwright/test'
import { openBill, pick, press, save, scan, type } from './billPage'
import { expect, search, signIn, test, top } from './client'

const WATER = { code: 'SP0001', barcode: '6900000000097' }

/** The stock of the water in each store, as the stock list shows it. */
async function held(page: Page) {
  const found: Record<string, number> = {}
  for (const store of ['主仓库', '门店仓']) {
    await page.getByRole('tab', { name: '库存' }).click()
    await page.getByRole('button', { name: '库存查询' }).click()
    await press(page, '筛选')
    await top(page).locator('.lx-param button', { hasText: '仓库' }).click()
    await top(page).locator('.basic-list__name', { hasText: store }).click()
    await press(page, '确定')
    await search(page, WATER.code)
    await expect(top(page).locator('.figure-row')).toHaveCount(1)
    const row = (await top(page).locator('.figure-row').textContent())!
    found[store] = parseFloat(row.split('库存:')[1])
    await press(page, '返回')
  }
  return found
}

test('goods leave the store chosen on the bill, also if it is changed after they were added', async ({
  page,
}) => {
  await signIn(page)
  const before = await held(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await pick(page, '出库仓库', '主仓库')
  await scan(page, WATER.barcode)
  await type(page, '数量', '7')
  await pick(page, '出库仓库', '门店仓')
  await expect(top(page).locator('.goods-line')).not.toContainText('仓库')
  await save(page)
  expect(await held(page)).toEqual({ ...before, 门店仓: before['门店仓'] - 7 })
})
