import { cell, openBill, press, scan } from './billPage'
import { expect, goBack, open, scanCode, signIn, test, top } from './client'

/** The barcode of the n-th ware on sale. */
const barcode = (number: number) => String(6900000000000 + number * 97)
const UNKNOWN = '6999999999999'

test('a code counts once on its bill, whatever was tapped before and lies over it', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  const lines = top(page).locator('.goods-line')
  const paid = top(page).getByRole('textbox', { name: '收款金额' })
  await scan(page, barcode(1))
  await press(page, '全额')
  await scanCode(page, barcode(4))
  await expect(lines).toHaveCount(2)
  await expect(paid).toHaveValue('4')

  await paid.click()
  await page.keyboard.type('50')
  await scanCode(page, barcode(5))
  await expect(lines).toHaveCount(3)
  await expect(paid).toHaveValue('50')

  await cell(page, '收款账户').click()
  const cash = top(page).getByRole('textbox', { name: '现金' })
  await cash.click()
  await scanCode(page, barcode(6))
  await expect(cash).toHaveValue('50')
  await goBack(page)
  await scanCode(page, UNKNOWN)
  await expect(top(page).getByRole('searchbox')).toHaveValue(UNKNOWN)
  await scanCode(page, barcode(7))
  await goBack(page)
  await expect(top(page).getByRole('alert')).toContainText('2项未加入')
  await press(page, '重试')
  await expect(lines).toHaveCount(5)
  await scanCode(page, barcode(8))
  await expect(lines).toHaveCount(6)
})

test('a code that is scanned into a search takes the place of the last one', async ({ page }) => {
  await signIn(page)
  await open(page, { page: 'basicList', basictype: 308 })
  const field = top(page).getByRole('searchbox')
  for (const code of [barcode(1), barcode(4)]) {
    await field.tap()
    await scanCode(page, code)
    await expect(field).toHaveValue(code)
  }
})
