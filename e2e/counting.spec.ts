/*
 * Drives a stock check from the first scan to the booked result, and reads that result in the
 * stock list or in the reopened check. Tests begin with startCheck, because scans are refused
 * until a store is chosen; then they count by scanner, keypad or batch form, and save or book the
 * check. Some tests hold or lose server responses in between, to show that counts survive and that
 * no second check appears.
 */
import type { Page } from '@playwright/test'
import { barcodeOf, computer, expect, openPage, search, signIn, test, topPage } from './client'

/**
 * `exact` applies to string names only. Without it, '8' would match any button with an 8 in its
 * name; a regular expression has to set its own limits.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click()

/**
 * barcodeOf(1) is 6900000000097. The carton code is the big bottle's barcode with a 1 after it,
 * 69000000001941, so the two differ only in length.
 */
const BOTTLE = barcodeOf(1)
const JUG = barcodeOf(3)
const IN_BATCHES = barcodeOf(10)
const UNKNOWN = '6204-2RS/C3'
/** The barcode for a carton of twelve big bottles. */
const CARTON = `${barcodeOf(2)}1`

/**
 * Sets no key pauses, unlike scanBarcode, so the keys carry the usual 130 ms steps. It does not
 * wait for the goods to be found either: codes follow each other at once, and callers have to wait
 * for the counts.
 */
async function scan(page: Page, ...codes: string[]) {
  for (const code of codes) {
    await page.keyboard.type(code)
    await page.keyboard.press('Enter')
  }
}

const savedMessage = (page: Page) => page.getByText(/^保存盘点单【PD\d+-\d+】成功！$/)
/**
 * The name matches any part of a row's text. '5L' also fits the 1.5L bottle, so it works only
 * while the check does not hold both, as the assertion needs a single element.
 */
const countedQuantity = (page: Page, name: string) =>
  topPage(page).locator('.check-line').filter({ hasText: name }).getByText('盘点库存')

async function startCheck(page: Page) {
  await signIn(page)
  await openPage(page, { page: 'stockCheck' })
  await expect(topPage(page).getByText('未保存')).toBeVisible()
  // This scan comes before a store is chosen and must not count. The tests rely on that when they
  // expect 3 after three more bottles.
  await scan(page, BOTTLE)
  await expect(page.getByText('请选择盘点仓库！')).toBeVisible()
  await press(page, /盘点仓库/)
  await topPage(page).getByText('门店仓').click()
  await expect(topPage(page).getByRole('heading')).toHaveText('盘点中心')
}

/** Opens the stock list of the counted store. */
async function openStock(page: Page) {
  await openPage(page, { page: 'stockWare', searchstr: '水' })
  await press(page, '筛选')
  await press(page, /^仓库/)
  await topPage(page).getByText('门店仓').click()
  await press(page, '确定')
}

test('goods counted by scanner, from the list and by batch become the stock of the store', async ({
  page,
}) => {
  await startCheck(page)
  await scan(page, BOTTLE, JUG, BOTTLE, CARTON, BOTTLE)
  await expect(countedQuantity(page, '550ml')).toHaveText('盘点库存：3')
  await expect(countedQuantity(page, '1.5L')).toHaveText('盘点库存：12')

  await press(page, /请选择盘点商品/)
  const card = (text: string) => topPage(page).locator('.stock-card').filter({ hasText: text })
  const jug = card('山泉矿泉水 5L')
  await expect(jug.locator('b')).toHaveText('1')
  await jug.getByRole('button').first().click()
  // Keys are added to the present count: 1 and then 8 make 18, and 减一 leaves 17. With 3 bottles
  // and a carton of 12, that gives 3 + 12 + 17 = 32.
  await press(page, '8')
  await press(page, '确认')
  await jug.getByRole('button', { name: '减一' }).click()
  await expect(topPage(page).getByText('已选3种32个')).toBeVisible()

  await search(page, IN_BATCHES)
  await card('纯净水').getByRole('button').first().click()
  await press(page, '复制')
  await topPage(page).getByLabel('数量').fill('85.5')
  await press(page, '保存')
  await expect(card('纯净水').locator('b')).toHaveText('85.5')
  await press(page, '确定')
  await expect(countedQuantity(page, '纯净水')).toHaveText('盘点库存：85.5')
  await press(page, '生成盘点单')
  await expect(page.getByText('盘点成功，请到盘点记录查看盘点结果！')).toBeVisible()
  await expect(page.getByRole('tablist')).toBeVisible()

  await openStock(page)
  const stock = topPage(page).locator('.stock-ware__card')
  // The text before the number matters: '库存:3瓶' is not part of '库存:13瓶', while '3瓶' would be.
  await expect(stock.filter({ hasText: 'SP0001' })).toContainText('库存:3瓶')
  await expect(stock.filter({ hasText: 'SP0002' })).toContainText('库存:12瓶')
  await expect(stock.filter({ hasText: 'SP0003' })).toContainText('库存:17瓶')
  await expect(stock.filter({ hasText: 'SP0010' })).toContainText('库存:85.5瓶')
})

test('goods kept in batches can be counted after a scan, and the count becomes the stock', async ({
  page,
}) => {
  await startCheck(page)
  await scan(page, IN_BATCHES)
  await press(page, /纯净水/)
  await expect(topPage(page).getByLabel('数量')).toHaveValue('1')
  await press(page, /^生产日期/)
  await press(page, '确认')
  await topPage(page).getByLabel('数量').fill('40')
  await press(page, '保存')
  await expect(countedQuantity(page, '纯净水')).toHaveText('盘点库存：40')
  await press(page, '生成盘点单')
  await expect(page.getByText('盘点成功，请到盘点记录查看盘点结果！')).toBeVisible()
  // The page stays open while the message is shown.
  await expect(topPage(page).getByText('请选择盘点商品')).toBeVisible()
  await expect(page.getByRole('tablist')).toBeVisible()
  await openStock(page)
  const stock = topPage(page).locator('.stock-ware__card').filter({ hasText: 'SP0010' })
  await expect(stock).toContainText('库存:40瓶')
})

test('a count can be cleared to 0, and goods that the check leaves out for that are reported', async ({
  page,
}) => {
  await startCheck(page)
  await press(page, /请选择盘点商品/)
  const card = (text: string) => topPage(page).locator('.stock-card').filter({ hasText: text })
  const jug = card('山泉矿泉水 5L').getByRole('button').first()
  await jug.click()
  await press(page, '关闭')
  await expect(page.getByText(/未列入盘点/)).toBeHidden()
  await jug.click()
  await press(page, '确认')
  await expect(page.getByText('数量为0，未列入盘点！')).toBeVisible()
  await press(page, '确定')

  await scan(page, JUG)
  await press(page, /山泉矿泉水 5L/)
  // The scan counted 1, so one backspace empties the field, and confirming it gives 0. The row
  // stays at 0 until the next scan, which reports it as left out.
  await press(page, '退格')
  await press(page, '确认')
  await expect(countedQuantity(page, '5L')).toHaveText('盘点库存：0')
  await scan(page, BOTTLE)
  await expect(page.getByText('数量为0，未列入盘点：山泉矿泉水 5L')).toBeVisible()

  await press(page, /山泉矿泉水 550ml/)
  await press(page, '退格')
  await press(page, '确认')
  await press(page, '生成盘点单')
  await expect(page.getByRole('tablist')).toBeVisible()
  await openStock(page)
  // SP0002 is not on this check and keeps its stock. Waiting for it shows that the list has
  // loaded; on an empty list, the check that SP0001 is hidden would pass at once.
  await expect(topPage(page).getByText('SP0002')).toBeVisible()
  await expect(topPage(page).getByText('SP0001')).toBeHidden()
})

test('goods scanned while a check is being saved stay on it, and are saved the next time', async ({
  page,
  server,
}) => {
  await startCheck(page)
  await scan(page, BOTTLE, JUG)
  // Both goods must be on the check before it is saved, so that the held request contains them and
  // later scans are clearly new.
  await expect(topPage(page).getByText('合计：2种')).toBeVisible()
  const response = await server.holdResponse('kvsaSaveCheck')
  await press(page, '保存结果')
  await response.waitForRequest()
  await scan(page, BOTTLE, CARTON, BOTTLE)
  // The first save is still waiting for its response here. This tap must not send another request,
  // as two are expected in total: the held one and the one after it.
  await press(page, '保存结果')
  await response.release()
  await expect(savedMessage(page)).toBeVisible()
  await expect(countedQuantity(page, '550ml')).toHaveText('盘点库存：3')
  await expect(countedQuantity(page, '1.5L')).toHaveText('盘点库存：12')

  await press(page, '保存结果')
  await expect.poll(() => server.requests('kvsaSaveCheck')).toHaveLength(2)
  await expect(savedMessage(page)).toBeVisible()
  await press(page, '返回')
  await openPage(page, { page: 'checkCenter' })
  // A single card shows that the second save updated the first check instead of creating another.
  await expect(topPage(page).locator('.check-card')).toHaveCount(1)
  await topPage(page).locator('.check-card').click()
  await expect(countedQuantity(page, '550ml')).toHaveText('盘点库存：3')
  await expect(topPage(page).getByText('合计：3种')).toBeVisible()
})

test('a count corrected after the response to a save was lost is the one that is booked', async ({
  page,
  server,
}) => {
  await startCheck(page)
  // Backspace removes one digit before the new keys are added. From 6, count('3', '9') gives 39;
  // count() without keys then leaves 3.
  const count = async (...keys: string[]) => {
    await press(page, /山泉矿泉水 550ml/)
    for (const key of ['退格', ...keys, '确认']) await press(page, key)
  }
  await scan(page, BOTTLE, JUG)
  await count('6')
  await press(page, '保存结果')
  await expect(savedMessage(page)).toBeVisible()
  await count('3', '9')
  await server.setFaults({ method: 'kvsaSaveCheck', times: 1, lost: true })
  await press(page, '保存结果')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await count()
  // Brings the count from 3 back to 6, the value of the last save that was confirmed. The server
  // may already have stored 39, so a client that compares with the confirmed 6 and sends nothing
  // would book the wrong count.
  await count('6')
  await press(page, '生成盘点单')
  await expect(page.getByRole('tablist')).toBeVisible()
  await openStock(page)
  const stock = topPage(page).locator('.stock-ware__card').filter({ hasText: 'SP0001' })
  await expect(stock).toContainText('库存:6瓶')
})

test('on a bad network no scan is lost silently, and only one check is created', async ({
  page,
  server,
}) => {
  await startCheck(page)
  // The first two searches get no answer, so the bottle and the jug are both listed as missing.
  // Later searches work again.
  await server.setFaults({ method: 'searchBasic', times: 2, lost: true })
  await scan(page, BOTTLE, JUG)
  const missingGoods = topPage(page).getByRole('alert')
  await expect(missingGoods).toContainText('2项未加入')
  await scan(page, UNKNOWN, BOTTLE)
  await expect(missingGoods).toContainText(`${UNKNOWN}没有此商品`)
  await missingGoods.getByRole('button', { name: '重试' }).click()
  // One bottle comes from the scan after the faults and one from the retry. The unknown code stays
  // listed, as repeating the search cannot find it.
  await expect(countedQuantity(page, '550ml')).toHaveText('盘点库存：2')
  await expect(missingGoods).toContainText('1项未加入')
  await press(page, `忽略条码 ${UNKNOWN}`)
  await expect(missingGoods).toBeHidden()

  await server.setFaults({ method: 'kvsaSaveCheck', times: 1, lost: true })
  await press(page, '保存结果')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '保存结果')
  await expect(savedMessage(page)).toBeVisible()

  await server.setFaults({ method: 'kvsaOverCheck', times: 1, lost: true })
  await scan(page, CARTON)
  await press(page, '生成盘点单')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '生成盘点单')
  await expect(page.getByRole('tablist')).toBeVisible()

  await openPage(page, { page: 'checkCenter' })
  // The save and the booking were both repeated after a lost response, yet the check must exist
  // only once.
  await expect(topPage(page).locator('.check-card')).toHaveCount(1)
  await press(page, /^盘点结果/)
  await page.getByRole('button', { name: /^BS/ }).click()
  await expect(topPage(page).getByRole('heading', { name: '报损单' })).toBeVisible()
})

test.describe('on a computer', () => {
  test.use(computer)

  test('a count can be typed on the keyboard, and barcodes scanned meanwhile are counted', async ({
    page,
  }) => {
    await startCheck(page)
    await scan(page, BOTTLE)
    await press(page, /山泉矿泉水 550ml/)
    // The keypad for the bottle is open during this scan. If its digits went into the field, one
    // backspace would not clear them and the result would not be 25; the Enter after them must not
    // confirm the field either.
    await scan(page, JUG)
    await page.keyboard.press('Backspace')
    await page.keyboard.type('25')
    await page.keyboard.press('Enter')
    await expect(countedQuantity(page, '550ml')).toHaveText('盘点库存：25')
    await expect(countedQuantity(page, '5L')).toHaveText('盘点库存：1')
  })
})
