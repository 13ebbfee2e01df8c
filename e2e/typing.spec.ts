/*
 * Checks in a browser how typed numbers reach a bill, through the on-screen keypad and through
 * ordinary text fields. Each test signs in, opens a bill with the helpers of billPage and compares
 * what the topmost page shows after the entry. The last two tests also use the server fixture to
 * delay or fail the barcode lookup, so that typing overtakes the goods it is meant for.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import { expect, goBack, scanBarcode, signIn, test, topPage } from './client'

/** Kept in batches. When they are bought, the batch is typed. */
const BIG_WATER = '6900000000194'

/**
 * Without the exact match, 单价 would also find 折前单价 and 折后单价. If several buttons have the same
 * name, the last one counts.
 */
const figure = (page: Page, name: string) =>
  topPage(page).getByRole('button', { name, exact: true }).last()

test('entering a date changes no amount, and typing a discounted price does not change the original price', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billBuy', billtype: 15001 })
  await scanGoods(page, BIG_WATER)
  await typeOnKeypad(page, '数量', '600')
  await typeOnKeypad(page, '金额', '1000')
  await press(page, '详情')
  await topPage(page).getByRole('button', { name: '生产日期' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(cell(page, '过期日期')).toContainText('-')
  // 1000 / 600 has no finite decimal form. An amount recalculated from a price rounded to 1.67
  // would be 1002.00, so this shows that the date left the amount alone.
  await expect(figure(page, '金额')).toHaveText('¥1000.00')

  await typeOnKeypad(page, '折前单价', '40')
  await figure(page, '折后单价').click()
  // The keys leave 5 after passing through 55, which is above the original price. The discount
  // must follow from the final value: 5 / 40 = 12.5%.
  for (const key of ['5', '5', '退格']) await press(page, key)
  await expect(figure(page, '折前单价')).toContainText('40.00')
  await expect(figure(page, '折扣')).toContainText('12.5')
})

test('the fields of a row stay in place when the keypad closes, so that the next tap hits the right one', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await scanGoods(page, BIG_WATER)
  await figure(page, '数量').click()
  await press(page, '详情')
  await figure(page, '折前单价').click()
  await press(page, '5')
  // The position is measured while the keypad is open and clicked after it has closed. Clicking
  // the locator instead would follow a field that moved, and the test could not fail.
  const { x, y } = (await figure(page, '折后单价').boundingBox())!
  await press(page, '完成')
  await page.mouse.click(x + 10, y + 10)
  await press(page, '4')
  await expect(figure(page, '折前单价')).toContainText('5.00')
  await expect(figure(page, '折后单价')).toContainText('4')
})

test('a unit price with tax is the same when its draft is opened again', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billBuy', billtype: 15001 })
  await pickRecord(page, '供应商')
  await topPage(page).getByRole('textbox', { name: '默认税率' }).fill('13')
  await scanGoods(page, BIG_WATER)
  await typeOnKeypad(page, '单价', '33.6')
  // The wait starts before saving, because the response could otherwise be missed. It is not
  // awaited here, since the request is only sent by the next step.
  const saveResponse = page.waitForResponse(
    (response) => !!response.request().postData()?.includes('SaveBill'),
  )
  await saveBill(page, '存为草稿')
  const { result: billid } = await (await saveResponse).json()

  await openBill(page, { page: 'billBuy', billtype: 15001, billid })
  await typeOnKeypad(page, '数量', '10')
  // 33.6 / 1.13 = 29.7345…, so a price rebuilt from a net price of 29.73 would be 33.5949. Ten
  // pieces make the difference visible: 335.95 instead of 336.00.
  await expect(figure(page, '金额')).toHaveText('¥336.00')
})

test('a number field accepts full-width digits, and refuses text that would be read as a smaller number', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  const paid = topPage(page).getByRole('textbox', { name: '收款金额' })
  await paid.fill('１２．５')
  await expect(paid).toHaveValue('12.5')
  // Filling sets the whole text at once, as pasting does. Reading only up to the comma would give
  // 1, so the field reports the text and keeps 12.5. Typed key by key, as below, the comma is
  // merely left out.
  await paid.fill('1,000')
  await expect(page.getByText('请输入数字！')).toBeVisible()
  await expect(paid).toHaveValue('12.5')
  await paid.clear()
  await paid.pressSequentially('1,000')
  await expect(paid).toHaveValue('1000')
})

test('new goods get the default discount that its field shows', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  const discount = topPage(page).getByRole('textbox', { name: '默认折扣' })
  await discount.fill('88.5')
  await discount.blur()
  await scanGoods(page, '6900000000097')
  await press(page, '详情')
  await expect(topPage(page).getByRole('button', { name: '折扣', exact: true })).toContainText(
    await discount.inputValue(),
  )
  await expect(discount).toHaveValue('88')
})

test('a quantity typed after a scan belongs to the scanned goods, even if they arrive later', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await scanGoods(page, BIG_WATER)
  const [first, second] = [0, 1].map((index) =>
    topPage(page).getByRole('button', { name: '数量', exact: true }).nth(index),
  )
  await first.click()
  await press(page, '3')
  await scanBarcode(page, BIG_WATER)
  // The second scan of the same goods adds one to the typed 3. The next key then starts a new
  // number: 6, not 46.
  await expect(first).toContainText('4')
  await press(page, '6')
  await expect(first).toHaveText(/^6/)

  // While the lookup is held back, 12 is typed for goods that have no row yet, and 7 for the first
  // row. After the release, 12 must appear in the new row, and the next key must still go to the
  // first row, making 75.
  const response = await server.holdResponse('searchBasic')
  await scanBarcode(page, '6900000000097')
  await press(page, '1')
  await press(page, '2')
  await first.click()
  await press(page, '7')
  await response.release()
  await expect(second).toHaveText(/^12/)
  await press(page, '5')
  await expect(first).toHaveText(/^75/)

  await scanBarcode(page, '6999999999999')
  await expect(topPage(page).getByRole('searchbox')).toBeVisible()
  await goBack(page)
  await expect(topPage(page).getByRole('button', { name: '完成', exact: true })).toBeHidden()
})

test('the keypad stays open for typing when a barcode could not be looked up', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await scanGoods(page, BIG_WATER)
  await figure(page, '数量').click()
  await server.setFaults({ method: 'searchBasic', times: 1, error_code: -5, msg: '服务器繁忙！' })
  await scanBarcode(page, '6900000000097')
  await expect(topPage(page).getByRole('alert')).toContainText('1项未加入')
  // The digits are typed while the goods are still missing. The fault applies once, so the retry
  // succeeds and the new row must receive the 12.
  for (const key of ['1', '2', '完成', '重试']) await press(page, key)
  await expect(topPage(page).getByRole('button', { name: '数量' }).nth(1)).toHaveText(/^12/)
})
