/*
 * Takes an approved order through shipping and receipt in the browser, and checks what the app
 * shows when a response is lost on the way. Each test signs in and makes its own order with
 * openApprovedOrder, which ends at the goods left to ship. There, row, stockInStore and
 * setQuantity work on the order's one goods row, while deliveries finds the records of what was
 * sent. Stock is read from the page first and later compared with that reading, so no fixed
 * starting stock is assumed.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pickRecord, press, saveBill, total, typeOnKeypad } from './billPage'
import { expect, expectMessage, search, signIn, test, topPage } from './client'

const WATER = '6900000000097'

/** Creates and approves an order of 10 bottles, and opens the goods that are left to ship. */
async function openApprovedOrder(page: Page) {
  await openBill(page, { page: 'billPlqOrder', billtype: 10001 })
  await pickRecord(page, '客户')
  await press(page, '添加商品')
  await search(page, WATER)
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
  await topPage(page).getByRole('button', { name: '增加' }).click()
  await press(page, '确定')
  await typeOnKeypad(page, '数量', '10')
  await typeOnKeypad(page, '单价', '3')
  await topPage(page).getByRole('textbox', { name: '应付运费' }).fill('8')
  await topPage(page).getByRole('textbox', { name: '优惠金额' }).fill('2')
  await saveBill(page, '审核')

  await press(page, '订货列表')
  // The sum is 10 × 3 + 8 freight − 2 discount = 36. Several orders can have it, since the first
  // test makes two; if a finished one were opened, the check for 待出库 below would fail.
  await topPage(page).locator('.bill-card', { hasText: '¥36.00' }).first().click()
  await expect(total(page, '单据状态')).toContainText('待出库')
  await expect(total(page, '未收金额')).toContainText('36.00')
  await cell(page, '出库/发货记录').click()
  await cell(page, '待出库商品').click()
}

const row = (page: Page) => topPage(page).locator('.order-stock')

/** The stock of the row's goods in the chosen store. */
async function stockInStore(page: Page) {
  // textContent does not wait for a value, so this line first waits for a stock that starts with 1
  // to 9. An empty store therefore fails here. parseFloat then stops at the unit: "96.00瓶" gives
  // 96.
  await expect(row(page)).toContainText(/库存: [1-9]/)
  return parseFloat((await row(page).textContent())!.split('库存: ')[1])
}

async function setQuantity(page: Page, quantity: string) {
  const quantityButton = row(page).getByRole('button', { name: '数量' })
  await quantityButton.click()
  // The quantity is pressed as one key, so it must be a single digit: '10' would look for one
  // button named 10 instead of pressing 1 and 0.
  for (const key of [quantity, '完成'])
    await page.getByRole('button', { name: key, exact: true }).click()
  await expect(quantityButton).toHaveText(quantity)
}

const deliveries = (page: Page) => topPage(page).locator('.delivery-card')

test('an order is shipped from two stores, never more than was ordered, and received', async ({
  page,
}) => {
  await signIn(page)
  await openApprovedOrder(page)
  const mainStock = await stockInStore(page)
  await setQuantity(page, '4')
  await press(page, '保存')
  await pickRecord(page, '物流公司')
  await topPage(page).getByRole('textbox', { name: '物流单号' }).fill('SF100')
  await expectMessage(page, '操作成功！', () => press(page, '保存'))
  // The array form also requires that there is exactly one delivery.
  await expect(deliveries(page)).toContainText([/待收货.*SF100/])

  await cell(page, '待出库商品').click()
  await expect(row(page)).toContainText('待出库数: 6瓶')
  await expect(row(page)).toContainText(`库存: ${mainStock - 4}.00瓶`)
  await row(page).getByRole('button', { name: '主仓库' }).click()
  await topPage(page).getByText('门店仓', { exact: true }).click()
  // The old store's stock must be gone before the next reading, as stockInStore would accept it
  // just as well. This needs the two stores to have different stocks.
  await expect(row(page)).not.toContainText(`库存: ${mainStock - 4}.00瓶`)
  const shopStock = await stockInStore(page)
  // 7 is one more than the 6 still left, so it is refused; one step down gives the 6 that is
  // accepted.
  await setQuantity(page, '7')
  await press(page, '保存')
  await expect(page.getByText('出库数量大于未出库数量！')).toBeVisible()
  await row(page).getByRole('button', { name: '减少' }).click()
  await press(page, '保存')
  await press(page, '保存')
  await expect(deliveries(page)).toHaveCount(2)
  // 4 + 6 = 10 bottles have left, so there is nothing more to offer.
  await expect(cell(page, '待出库商品')).toHaveCount(0)

  for (const index of [0, 1]) {
    await deliveries(page).nth(index).getByRole('button', { name: '确认收货' }).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await expect(deliveries(page).nth(index)).toContainText('已完成')
  }
  await press(page, '返回')
  await expect(total(page, '单据状态')).toContainText('已完成')
  await expect(total(page, '未收金额')).toContainText('36.00')

  await press(page, '返回')
  await press(page, '返回')
  await openApprovedOrder(page)
  // Approving a second order takes nothing from the stock: just the 4 bottles shipped from here
  // are missing, and below the 6 from the other store.
  expect(await stockInStore(page)).toBe(mainStock - 4)
  await row(page).getByRole('button', { name: '主仓库' }).click()
  await topPage(page).getByText('门店仓', { exact: true }).click()
  await expect(row(page)).toContainText(`库存: ${shopStock - 6}.00瓶`)
})

test('goods whose shipping got no response are not shipped twice', async ({ page, server }) => {
  await signIn(page)
  await openApprovedOrder(page)
  // The server ships the goods, but the app does not learn of it.
  await server.setFaults({ method: 'plqCenterOrderSend', times: 1, lost: true })
  await setQuantity(page, '4')
  await press(page, '保存')
  await topPage(page).getByRole('textbox', { name: '物流单号' }).fill('SF100')
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()

  await press(page, '保存')
  // What was typed before the failure must still be in the form when it is opened again.
  await expect(topPage(page).getByRole('textbox', { name: '物流单号' })).toHaveValue('SF100')
  await expectMessage(page, '操作成功！', () => press(page, '保存'))
  await expect(deliveries(page)).toHaveCount(1)
  await cell(page, '待出库商品').click()
  await expect(row(page)).toContainText('待出库数: 6瓶')
  // The one request is the lost one: the save that reported success did not send the goods a
  // second time.
  expect(await server.requests('plqCenterOrderSend')).toHaveLength(1)
})

test('shipped goods are not offered again although the order could not be loaded again', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openApprovedOrder(page)
  await setQuantity(page, '4')
  await press(page, '保存')
  // Set just before the save, so that it hits the loading of the order that follows the shipping.
  await server.setFaults({ method: 'getBillEdit', times: 1, lost: true })
  await expectMessage(page, '操作成功！', () => press(page, '保存'))
  // Without that reload the new delivery is not listed, yet the quantity left must already be 10 −
  // 4 = 6.
  await expect(deliveries(page)).toHaveCount(0)
  await cell(page, '待出库商品').click()
  await expect(row(page)).toContainText('待出库数: 6瓶')
})
