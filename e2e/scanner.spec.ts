/*
 * Plays a person with a barcode scanner at a sale bill and checks where each scan ends up: as
 * goods on the bill or as the text of a search, but not in an amount or remark that has the focus.
 * Tests about sales begin with one helper and then watch the number of rows it returns. Where
 * timing matters, a server response is held back, the page is used in the meantime, and the
 * response is released before the result is checked.
 */
import type { Page } from '@playwright/test'
import { cell, openNewBill, pickRecord, press, saveBill } from './billPage'
import {
  barcodeOf,
  expect,
  goBack,
  openPage,
  scanBarcode,
  signIn,
  test,
  topPage,
  typeLikeScanner,
} from './client'

const UNKNOWN = '6999999999999'

/** Opens a new sale. Returns the rows of its goods. */
async function startSale(page: Page) {
  await signIn(page)
  await openNewBill(page, '销售单')
  // A locator is evaluated anew at each use, so this one refers to the rows of whatever page is on
  // top at that moment. Check it when the bill is on top again.
  return topPage(page).locator('.goods-line')
}

test('each scanned barcode is added to the bill once, whatever field has the focus or page lies over it', async ({
  page,
}) => {
  const lines = await startSale(page)
  const paid = topPage(page).getByRole('textbox', { name: '收款金额' })
  await scanBarcode(page, barcodeOf(1))
  await expect(lines).toHaveCount(1)
  await press(page, '全额')
  await scanBarcode(page, barcodeOf(4))
  await expect(lines).toHaveCount(2)
  await expect(paid).toHaveValue('4')

  // The typed 50 replaces the 4 that payment in full had filled in. From then on the amount is the
  // user's own, so the third row must not change it.
  await paid.click()
  await page.keyboard.type('50')
  await scanBarcode(page, barcodeOf(5))
  await expect(lines).toHaveCount(3)
  await expect(paid).toHaveValue('50')

  await cell(page, '收款账户').click()
  const cash = topPage(page).getByRole('textbox', { name: '现金' })
  await cash.click()
  await scanBarcode(page, barcodeOf(6))
  await expect(cash).toHaveValue('50')
  await goBack(page)
  // No goods have this code, so the scan ends in a search for it. The next barcode is scanned
  // while that search lies over the bill.
  await scanBarcode(page, UNKNOWN)
  await expect(topPage(page).getByRole('searchbox')).toHaveValue(UNKNOWN)
  await scanBarcode(page, barcodeOf(7))
  await goBack(page)
  await expect(topPage(page).getByRole('alert')).toContainText('2项未加入')
  await press(page, '重试')
  // The five rows are the known barcodes 1, 4, 5, 6 and 7, once each. The unknown code adds no
  // row, even after the retry.
  await expect(lines).toHaveCount(5)
  await scanBarcode(page, barcodeOf(8))
  await expect(lines).toHaveCount(6)
})

test('a barcode that a handheld inserts as a whole is added to the bill and leaves the amount in use as it is', async ({
  page,
}) => {
  const lines = await startSale(page)
  const paid = topPage(page).getByRole('textbox', { name: '收款金额' })
  await paid.fill('100')
  // insertText fires an input event without any key events, so the barcode reaches the focused
  // amount in one piece. Only the Enter after it is a real key.
  await page.keyboard.insertText(barcodeOf(1))
  await page.keyboard.press('Enter')
  await expect(lines).toHaveCount(1)
  await expect(paid).toHaveValue('100')
  // The scan has to leave the amount ready to be replaced. If the caret merely stood behind it,
  // these keys would make 10050.
  await page.keyboard.type('50')
  await expect(paid).toHaveValue('50')
})

test('a barcode scanned into a search replaces the previous one', async ({ page }) => {
  await signIn(page)
  await openPage(page, { page: 'basicList', basictype: 308 })
  const field = topPage(page).getByRole('searchbox')
  // The second round is the decisive one: the field still holds the first code, and appending
  // would leave both codes in it.
  for (const code of [barcodeOf(1), barcodeOf(4)]) {
    await field.tap()
    await scanBarcode(page, code)
    await expect(field).toHaveValue(code)
  }
})

for (const gesture of ['click', 'tap'] as const)
  test(`after a scan, a ${gesture} lets the user replace an amount, and the next one edit a single digit`, async ({
    page,
  }) => {
    const lines = await startSale(page)
    const paid = topPage(page).getByRole('textbox', { name: '收款金额' })
    const { width } = (await paid.boundingBox())!
    const pressFieldAt = async (x: number) => {
      await paid[gesture]({ position: { x, y: 20 } })
      // People take longer before they type the first digit.
      await page.waitForTimeout(50)
    }
    // Each call of scanNext takes one number from this list: three in the loop and two after it. A
    // further call would need a further number, because shift returns undefined on an empty array.
    const goods = [1, 4, 5, 6, 7]
    const scanNext = async () => {
      // Counted before the scan, so that waiting for one row more proves that the goods have
      // arrived before the next gesture.
      const more = (await lines.count()) + 1
      await scanBarcode(page, barcodeOf(goods.shift()!))
      await expect(lines).toHaveCount(more)
    }
    // Near the left edge, in the middle and near the right edge: wherever the press lands, typing
    // must replace the whole amount, so 100 becomes 150 and not 150100 or 100150.
    for (const x of [4, width / 2, width - 40]) {
      await paid.fill('100')
      await scanNext()
      await pressFieldAt(x)
      await page.keyboard.type('150')
      await expect(paid).toHaveValue('150')
    }
    await paid.fill('')
    await press(page, '全额')
    await pressFieldAt(width - 40)
    await scanNext()
    await page.keyboard.type('150')
    await expect(paid).toHaveValue('150')
    await scanNext()
    await pressFieldAt(width - 40)
    // Keeps the two presses from counting as a double click. The first one after a scan makes the
    // amount replaceable, the second sets the caret: at x = 4 it stands before the first digit, so
    // typing 2 turns 150 into 2150.
    await page.waitForTimeout(600)
    await pressFieldAt(4)
    await page.keyboard.type('2')
    await expect(paid).toHaveValue('2150')
  })

test('a payment in full follows the total, even if goods arrive while a barcode is scanned into its field', async ({
  page,
  server,
}) => {
  const lines = await startSale(page)
  const paid = topPage(page).getByRole('textbox', { name: '收款金额' })
  await scanBarcode(page, barcodeOf(1))
  await expect(lines).toHaveCount(1)
  await press(page, '全额')
  const response = await server.holdResponse('searchBasic')
  await scanBarcode(page, barcodeOf(4))
  await response.waitForRequest()
  await paid.click()
  await typeLikeScanner(page, '690')
  await response.release()
  // The held goods arrive between the first three digits and these. Together the two parts are one
  // barcode only because it begins with 690.
  await typeLikeScanner(page, barcodeOf(4).slice(3))
  await page.keyboard.press('Enter')
  await expect(topPage(page).getByRole('button', { name: '数量' }).last()).toHaveText('2瓶')
  // Both scans of goods 4 share one row. One piece each of goods 1 and 4 came to 4 in the first
  // test, so the second piece adds 2.
  await expect(paid).toHaveValue('6')
})

test('goods that arrive while a discount is being typed get the complete discount', async ({
  page,
  server,
}) => {
  const lines = await startSale(page)
  const response = await server.holdResponse('searchBasic')
  await scanBarcode(page, barcodeOf(1))
  await response.waitForRequest()
  await topPage(page).getByRole('textbox', { name: '默认折扣' }).click()
  await page.keyboard.press('9')
  await response.release()
  // Gives the goods time to arrive while the field holds just 9. A row that kept this half-typed
  // value would show 9 instead of 90 in its details.
  await page.waitForTimeout(500)
  await page.keyboard.press('0')
  await expect(lines).toHaveCount(1)
  await press(page, '详情')
  await expect(page.getByRole('button', { name: '折扣', exact: true })).toContainText('90')
})

test('goods scanned while a draft is loading are added to it', async ({ page, server }) => {
  const lines = await startSale(page)
  await pickRecord(page, '客户')
  await scanBarcode(page, barcodeOf(1))
  await expect(lines).toHaveCount(1)
  await saveBill(page, '存为草稿')
  await openPage(page, { page: 'billList', billstate: 2 })
  // Has to be set up before the card is tapped, because the tap sends this request.
  const response = await server.holdResponse('getBillEdit')
  await topPage(page).locator('.bill-card').first().click()
  await response.waitForRequest()
  await scanBarcode(page, barcodeOf(4))
  await response.release()
  // One row comes from the saved draft, the other from the scan. A draft that overwrote the
  // scanned goods would leave one.
  await expect(lines).toHaveCount(2)
})

test('a barcode scanned into a remark goes to the bill, and closes the row that lies over it', async ({
  page,
}) => {
  const lines = await startSale(page)
  const remark = topPage(page).getByRole('textbox', { name: '单据备注' })
  await remark.fill('请下午送到')
  await scanBarcode(page, barcodeOf(1))
  await expect(lines).toHaveCount(1)
  await expect(remark).toHaveValue('请下午送到')
  await press(page, '详情')
  const row = page.locator('.row-editor')
  await expect(row).toBeVisible()
  await scanBarcode(page, barcodeOf(4))
  await expect(lines).toHaveCount(2)
  await expect(row).toBeHidden()
})

test('each barcode scanned on the search page starts a new search, without a tap into the field', async ({
  page,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  await press(page, '搜索')
  const field = topPage(page).getByRole('searchbox')
  await expect(field).toBeFocused()
  for (const code of [barcodeOf(1), barcodeOf(4)]) {
    await scanBarcode(page, code)
    await expect(field).toHaveValue(code)
    // Waits for the single result of this code, because a click fails if several buttons match. No
    // tap into the field follows, so the next scan has to get there without one.
    await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
    await topPage(page).getByRole('button', { name: '增加' }).click()
  }
  await expect(topPage(page).locator('.lx-submit-bar')).toContainText('已选2种2')
})
