/*
 * Runs bills and stock checks through slow, refused and lost server responses. A test first holds
 * or breaks a named request, then acts in the page while the answer is outstanding, and finally
 * releases it and compares the page with the requests the server recorded. A hold or fault has to
 * be set before the action that sends the request, and after earlier requests of the same name
 * have finished. Goods that could not be added stay listed in an alert until 重试 adds them, and a
 * sale whose answer was lost must not be posted again.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import { barcodeOf, expect, openPage, signIn, test, topPage } from './client'

/**
 * The first test submits all three and expects two lines and one missing item, so the one refused
 * lookup must cost just one of these goods.
 */
const GOODS = ['山泉矿泉水 550ml', '山泉矿泉水 5L', '晨光里矿泉水 550ml']

const lines = (page: Page) => topPage(page).locator('.goods-line')
const missingGoods = (page: Page) => topPage(page).getByRole('alert')
/**
 * The second test also looks for this `msg` on the page, so the text there has to stay the same as
 * here.
 */
const refusal = { error_code: -5, msg: '服务器繁忙！' }

/** Selects one piece of each of these goods in quick entry. */
async function selectGoods(page: Page, ...names: string[]) {
  // `hasText` matches part of the text and a click needs exactly one match, so a name must not
  // occur in two rows. '山泉矿泉水 5L' is not contained in '山泉矿泉水 550ml', so these two can be used
  // together.
  await press(page, '快速开单')
  for (const name of names)
    await topPage(page)
      .locator('.pick-ware', { hasText: name })
      .getByRole('button', { name: '增加' })
      .click()
}

/**
 * The pattern is anchored at the start only, so the button is found whatever follows 下单 in its
 * label.
 */
const submitSelection = (page: Page) => topPage(page).getByRole('button', { name: /^下单/ }).click()

test('a sale is not posted while goods from quick entry are still missing', async ({
  page,
  server,
}) => {
  await signIn(page)
  // This caches the default store of new sales, so that later `searchBasic` requests are only about goods.
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await press(page, '返回')
  await selectGoods(page, ...GOODS)
  // Set after the goods are selected and before they are submitted, so that the held lookup is one
  // made by the submission.
  const response = await server.holdResponse('searchBasic', refusal)
  await submitSelection(page)
  await expect(topPage(page).getByRole('status')).toContainText('正在加入')
  // Pressed while goods are still being added. The lookup fails afterwards, so the sale has to be
  // given up then instead of being posted with two lines.
  await press(page, '记账')
  await response.release()
  await expect(lines(page)).toHaveCount(2)
  await expect(missingGoods(page)).toContainText('1项未加入')
  // Read after the alert has appeared. Before that the sale would still be waiting for the goods,
  // and a count of zero would prove nothing.
  expect(await server.requests('kvsaSaveBill')).toHaveLength(0)

  await press(page, '重试')
  await expect(lines(page)).toHaveCount(3)
  await pickRecord(page, '客户')
  await saveBill(page)
  // No save had been recorded above, so the first request is the one that `saveBill` has just
  // caused. It has to carry the two early lines and the retried one.
  const [{ data }] = await server.requests('kvsaSaveBill')
  expect((data as { detail: object[] }).detail).toHaveLength(3)
})

test('a bill cannot be changed while it is being saved, and barcodes scanned meanwhile are reported', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billLose', billtype: 15009 })
  await pickRecord(page, '出库仓库')
  await scanGoods(page, barcodeOf(1))
  // Measured before saving because the click below uses bare coordinates. A locator click would
  // wait until the button can be clicked, whereas the mouse clicks at once, which is what a user
  // does during a save.
  const quantityBox = (await topPage(page).getByRole('button', { name: '数量' }).boundingBox())!

  const response = await server.holdResponse('kvsaSaveBill', refusal)
  await press(page, '记账')
  // Without this wait the click and the scan could come before the save has started, when changes
  // are still allowed.
  await response.waitForRequest()
  await page.mouse.click(quantityBox.x + 5, quantityBox.y + 5)
  await page.keyboard.type(barcodeOf(3))
  await page.keyboard.press('Enter')
  await expect(missingGoods(page)).toContainText(`${barcodeOf(3)}正在提交`)
  // The click on the quantity must have had no effect, so no 完成 button may have appeared.
  await expect(topPage(page).getByRole('button', { name: '完成' })).toHaveCount(0)
  await response.release()
  await expect(page.getByText('服务器繁忙！')).toBeVisible()
  // The refused save leaves the bill open with its one line. The barcode scanned meanwhile is not
  // added by itself, but by 重试, which makes it two lines.
  await expect(lines(page)).toHaveCount(1)
  await press(page, '重试')
  await expect(lines(page)).toHaveCount(2)

  // Held without a fault, so this save succeeds. The bill then has no place for the late barcode,
  // and a message has to name it instead.
  const secondResponse = await server.holdResponse('kvsaSaveBill')
  await press(page, '记账')
  await secondResponse.waitForRequest()
  await page.keyboard.type(barcodeOf(4))
  await page.keyboard.press('Enter')
  await secondResponse.release()
  await expect(page.getByText(`没有加入：条码 ${barcodeOf(4)}`)).toBeVisible()
})

test('a stock check cannot be finished while a scanned barcode is missing', async ({
  page,
  server,
}) => {
  await signIn(page)
  // Held before the page is opened, since opening it sends this request.
  const check = await server.holdResponse('getCheckEdit')
  await openPage(page, { page: 'stockCheck' })
  // The page is inert until the check is loaded, so the click has to wait.
  const click = cell(page, '盘点仓库').click()
  // The click was started without awaiting it. Awaiting it before this release would block the
  // test, because the click cannot finish until the check is loaded.
  await check.release()
  await click
  await topPage(page).getByText('门店仓').click()
  await expect(cell(page, '盘点仓库')).toContainText('门店仓')
  // Enters a barcode as a scanner does, by typing its characters followed by Enter, without
  // choosing a field first.
  const count = async (code: string) => {
    await page.keyboard.type(code)
    await page.keyboard.press('Enter')
  }
  await count(barcodeOf(1))
  // The first barcode has to be counted before `searchBasic` is held, or its own lookup could be
  // the one that is held.
  await expect(topPage(page).getByText('合计：1种')).toBeVisible()
  const response = await server.holdResponse('searchBasic', refusal)
  await count(barcodeOf(3))
  await press(page, '生成盘点单')
  await response.release()
  await expect(missingGoods(page)).toContainText('1项未加入')
  // The first press came while the lookup was running, this one comes after it failed. Neither may
  // send `kvsaSaveCheck`, which the count of zero below covers for both.
  await press(page, '生成盘点单')
  await expect(page.getByText('1项未加入，请重试或忽略！')).toBeVisible()
  expect(await server.requests('kvsaSaveCheck')).toHaveLength(0)

  await press(page, '重试')
  await expect(topPage(page).getByText('合计：2种')).toBeVisible()
  await press(page, '生成盘点单')
  await expect(page.getByText('盘点成功，请到盘点记录查看盘点结果！')).toBeVisible()
  const [{ data }] = await server.requests('kvsaSaveCheck')
  expect((data as { detail: object[] }).detail).toHaveLength(2)
})

test('goods of a sale whose response was lost are not sold again with the next sale', async ({
  page,
  server,
}) => {
  await signIn(page)
  await selectGoods(page, GOODS[0])
  await submitSelection(page)
  await expect(lines(page)).toHaveCount(1)
  await pickRecord(page, '客户')
  // The server still books the sale, as the message after the reload shows. The client just does
  // not learn of it.
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()

  // As if the phone had closed the client.
  await page.reload()
  // The reload discards the page's state, so the test waits for the client to be signed in again
  // before it uses the page.
  await page.waitForFunction(() => window.lxapp?.isLogin)
  await selectGoods(page, GOODS[1])
  // The first goods are still selected because the client does not know yet that they were sold:
  // one old kind plus one new kind makes two.
  await expect(topPage(page).getByText('已选2种')).toBeVisible()
  await submitSelection(page)
  await expect(page.getByText('上次提交已成功！')).toBeVisible()
  // Once the earlier sale is found to have succeeded, its goods are dropped, so two selected kinds
  // give a single line.
  await expect(lines(page)).toHaveCount(1)
  await expect(lines(page)).toContainText(GOODS[1])
})

test('a correction made after the response to a sale was lost is reported as not saved', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, barcodeOf(1))
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // The sale is already booked with the scanned quantity, so this change comes too late to be part
  // of it.
  await typeOnKeypad(page, '数量', '5')
  await press(page, '记账')
  await expect(page.getByText('上次提交已成功，之后的修改未保存！')).toBeVisible()
  await expect(topPage(page).locator('.lx-bill')).toHaveCount(0)
  // The second press must have found the booked sale without sending another one, since a second
  // request would sell the goods twice.
  expect(await server.requests('kvsaSaveBill')).toHaveLength(1)
})
