/*
 * Follows goods from entry to sale: units, customer prices, colours and sizes, pictures and
 * refused saves. The helpers of warePage open the list and save a ware, while those of billPage
 * sell it, so that a price is checked where it takes effect. Helpers that type with the bare
 * keyboard depend on the focus being in the right field. Faults are injected through the server
 * fixture or by intercepting a request.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pickRecord, press, saveBill } from './billPage'
import { expect, search, signIn, test, topPage } from './client'
import { openGoodsList, openSection, saveWare, wareRow } from './warePage'

const field = (page: Page, name: string) => topPage(page).getByLabel(name, { exact: true })
const line = (page: Page) => topPage(page).locator('.goods-line')

/**
 * The name goes to whichever element has the focus. Checking the focus first prevents lost
 * characters, and also tests that a new ware starts in its name field.
 */
async function addWare(page: Page, name: string) {
  await press(page, '新增')
  await expect(field(page, '名称')).toBeFocused()
  await page.keyboard.type(name)
}

/** Fills in fields of an additional unit. The first one has the index 0. */
async function enterUnit(page: Page, index: number, values: Record<string, string>) {
  const unit = topPage(page).locator('.ware-unit').nth(index)
  for (const [name, value] of Object.entries(values))
    await unit.getByLabel(name, { exact: true }).fill(value)
}

/** Sells a box of one SKU. Returns its price. */
async function sellBox(page: Page, customer: string) {
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户', customer)
  await press(page, '添加商品')
  await search(page, '云朵毛巾')
  // Waits until the search leaves a single ware, so that the next tap cannot add another one from
  // the unfiltered list.
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
  await press(page, '增加')
  await topPage(page).getByRole('radio', { name: '箱' }).click()
  for (const value of ['红', '大', '选中', '确定', '确认']) await press(page, value)
  await expect(line(page)).toContainText('红,大')
  await expect(line(page).getByRole('button', { name: '数量' })).toHaveText('1箱')
  const price = await line(page).getByRole('button', { name: '单价' }).textContent()
  await saveBill(page)
  return price
}

test('new goods with units and colours are sold by the box, and at a price that was changed later', async ({
  page,
}) => {
  await signIn(page)
  await openGoodsList(page)
  await addWare(page, '云朵毛巾')
  // The sections for additional units use the same labels, so the first field is the one of the
  // basic unit.
  await field(page, '零售价').first().fill('5')
  await field(page, '条码').first().fill('88000')
  await cell(page, '基本单位').click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(cell(page, '基本单位')).toContainText('个')

  await openSection(page, '辅助单位价格')
  await enterUnit(page, 0, { 辅助单位一: '包', 条码: '88001', 换算率: '6', 零售价: '28' })
  // A box holds 24 pieces and has its own retail price of 100, which is less than 24 × 5 = 120.
  await enterUnit(page, 1, { 辅助单位二: '箱', 条码: '88002', 换算率: '24', 零售价: '100' })

  await openSection(page, '其他价格')
  await cell(page, '客户价').click()
  await press(page, '新增')
  const name = topPage(page).locator('.basic-list__name').first()
  // The first customer of the list is taken, whatever the name. The name is kept to sell to the
  // same customer later.
  const customer = (await name.textContent())!
  await name.click()
  await expect(topPage(page).getByLabel('客户价')).toBeFocused()
  await page.keyboard.type('4')
  await press(page, '确认')

  await openSection(page, '属性信息')
  await topPage(page).getByRole('checkbox', { name: '使用辅助属性' }).click()
  await cell(page, '属性设置').click()
  for (const kind of ['颜色', '尺码']) await press(page, kind)
  await press(page, '下一步')
  // Two colours and two sizes allow four combinations. The sale below picks 红 and 大.
  for (const value of ['红', '白', '大', '小']) await press(page, value)
  await press(page, '下一步')
  await press(page, '生成')
  await press(page, '完成')
  await saveWare(page)
  // The customer price of 4 applies to a piece, so a box costs 24 × 4 = 96. The retail price of
  // the box, 100, must not win.
  expect(await sellBox(page, customer)).toBe('¥96.00')

  await wareRow(page, '云朵毛巾').getByRole('button').click()
  await openSection(page, '其他价格')
  await expect(cell(page, '客户价')).toContainText('1个')
  await cell(page, '客户价').click()
  await openSection(page, customer)
  await topPage(page).getByLabel('客户价').click()
  await page.keyboard.type('3.5')
  await press(page, '确认')
  await saveWare(page)
  // 24 × 3.5 = 84. The new price must replace the old one: had the digits been appended to the 4,
  // the box would cost 24 × 43.5 = 1044.
  expect(await sellBox(page, customer)).toBe('¥84.00')
})

test('a failed picture upload can be repeated, and a refused ware can be corrected and saved with its picture', async ({
  page,
  server,
}) => {
  // An init script runs before the scripts of a page, so it must be added before the sign-in loads
  // the client.
  await page.addInitScript({ path: 'devserver/standins/container.js' })
  await signIn(page)
  await openGoodsList(page)
  await addWare(page, '晚霞台灯')
  await field(page, '商品编号').fill('SP0001')

  const picture = topPage(page).getByRole('button', { name: '图片1' })
  // Waits for the storage response whatever its status, so it serves for the refused upload too.
  // The wait starts before the tap that sends the picture.
  const takePicture = async () => {
    await press(page, '增加图片')
    const stored = page.waitForResponse('/api/storage')
    await page.getByText('拍照').click()
    await stored
  }
  // Refuses only the first upload. The retry and the second picture reach the storage.
  await page.route('/api/storage', (route) => route.fulfill({ status: 403 }), { times: 1 })
  await takePicture()
  await expect(page.getByText('上传失败（403）')).toBeVisible()
  await expect(picture).toHaveCount(0)
  // The upload used the permission that came with the record. That may have expired, so the retry requests another.
  expect(await server.requests('getOssParam')).toHaveLength(0)
  // The retry must send the picture already taken; no new one is chosen here.
  await press(page, '重试')
  await expect(picture).toBeVisible()
  expect(await server.requests('getOssParam')).toHaveLength(1)
  await takePicture()
  await expect(topPage(page).getByRole('button', { name: '图片2' })).toBeVisible()
  // Holding the button down for 600 ms is a long press, which asks about deletion.
  await picture.click({ delay: 600 })
  await expect(page.getByText('是否删除此图片？')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(topPage(page).getByRole('button', { name: /图片\d/ })).toHaveCount(1)

  const saveButton = topPage(page).getByRole('button', { name: '保存', exact: true }).last()
  // saveWare cannot be used here, since it waits for the message of success. SP0001 belongs to a
  // ware already in the list, so the server refuses it.
  await saveButton.click()
  await expect(page.getByText('编号SP0001已被使用！')).toBeVisible()
  await expect(field(page, '名称')).toHaveValue('晚霞台灯')
  await field(page, '商品编号').fill('DENG1')
  await saveWare(page)
  const image = wareRow(page, '晚霞台灯').getByRole('presentation')
  // The natural width is 0 until the image has loaded. It therefore proves that the stored picture
  // can be fetched, not just that an element exists.
  await expect.poll(() => image.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(480)
})

test('a colour whose response was lost does not prevent adding the next one', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openGoodsList(page)
  await addWare(page, '云朵毛巾')
  await openSection(page, '属性信息')
  await topPage(page).getByRole('checkbox', { name: '使用辅助属性' }).click()
  await cell(page, '属性设置').click()
  await press(page, '颜色')
  await press(page, '下一步')
  const addColour = async (name: string) => {
    await press(page, '增加')
    await page.getByRole('dialog').getByRole('textbox').fill(name)
    await page.getByRole('button', { name: '确认' }).click()
  }
  await server.setFaults({ method: 'saveBasic', times: 1, lost: true })
  await addColour('紫')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await addColour('青')
  await expect(topPage(page).getByRole('button', { name: '青' })).toBeVisible()
  await addColour('紫')
  await expect(topPage(page).getByRole('button', { name: '紫' })).toBeVisible()
  // Three additions lead to two requests: the lost 紫 and 青. Adding 紫 again must find the existing
  // colour without saving it twice.
  expect(await server.requests('saveBasic')).toHaveLength(2)
})
