/*
 * Drives a sale with a physical keyboard and a barcode scanner, which also types. The result is
 * checked in the request that saves the bill, so a digit that went into the wrong cell shows up as
 * a wrong number.
 */
import { openBill, pickRecord, press, saveBill, scanGoods } from './billPage'
import { barcodeOf, computer, expect, scanBarcode, signIn, test, topPage } from './client'

test.use(computer)

test('amounts typed on a keyboard go into the open cells of a sale, and scans do not', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, barcodeOf(1))
  const lines = topPage(page).locator('.goods-line')
  const { keyboard } = page
  await press(page, '数量')
  await keyboard.type('125')
  await press(page, '单价')
  await keyboard.type('12.57')
  // Turns 12.57 into 12.5.
  await keyboard.press('Backspace')
  await keyboard.press('Enter')
  await expect(topPage(page).getByRole('button', { name: '记账' })).toBeVisible()

  await press(page, '数量')
  // Scanned while the first quantity is open: it must stay 125, and the 30 belongs to the new row.
  await scanBarcode(page, barcodeOf(4))
  await keyboard.press('Enter')
  await expect(lines).toHaveCount(2)
  await keyboard.type('30')
  await keyboard.press('Tab')
  await keyboard.type('2.5')
  await keyboard.press('Enter')
  await press(page, '全额')
  await keyboard.press('Enter')
  await saveBill(page)
  const [{ data }] = await server.requests('kvsaSaveBill')
  // 125 × 12.5 + 30 × 2.5 = 1562.5 + 75 = 1637.5, entered by 全额.
  expect(data).toMatchObject({
    detail: [{ quantity: 125, price: 12.5 }, { quantity: 30, price: 2.5 }, { sumto: 1637.5 }],
  })
})
