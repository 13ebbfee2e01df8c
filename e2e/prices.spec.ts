/*
 * Enters prices for goods and checks which of them a sale then uses: the ware's own price, one for
 * a quantity, one for a customer, one of a SKU, or one typed by hand. Some tests only look at the
 * price on the line, others also at the data that is sent when saving. The later tests hold back
 * `searchBasic`, so that a new price arrives while the user is choosing a customer, typing or
 * posting. The response has to be held before the customer or the goods are chosen, since that is
 * what sends the request.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import { expect, expectMessage, openOtherPhone, search, signIn, test, topPage } from './client'
import { openGoodsList, openSection, saveWare, wareRow } from './warePage'

/**
 * The title may stand anywhere inside, so an enclosing `details` matches too. The last match is
 * then the inner one.
 */
const section = (page: Page, title: string) =>
  topPage(page).locator('details', { hasText: title }).last()
const field = (page: Page, name: string) => topPage(page).getByRole('textbox', { name }).last()
const line = (page: Page) => topPage(page).locator('.goods-line').last()

/** Searches the goods for a code and opens the result. */
async function editWare(page: Page, code: string) {
  await openGoodsList(page)
  await search(page, code)
  await wareRow(page, code).getByRole('button').click()
  // The form counts as open only when it shows this code. Typing earlier could be undone by the
  // data that loads.
  await expect(topPage(page).getByRole('textbox', { name: '商品编号' })).toHaveValue(code)
}

async function sellTo(page: Page, customer: string, barcode: string) {
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户', customer)
  await scanGoods(page, barcode)
}

test('goods are sold at the quantity prices and the customer price that were entered for them', async ({
  page,
  server,
}) => {
  const WATER = { code: 'SP0001', barcode: '6900000000097' }
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await scanGoods(page, WATER.barcode)
  // The price before any change, so that the 3.00 further down can only come from what is entered
  // here.
  await expect(line(page)).toContainText('¥2.00')
  await press(page, '返回')

  await editWare(page, WATER.code)
  await openSection(page, '其他价格')
  await cell(page, '阶梯价').click()
  // The boxes are filled in their order on the page. As the sales below show, 3 is the price for a
  // single piece, and 2.5 applies when 20 are sold.
  for (const [index, text] of ['3', '20', '2.5', '0', '0'].entries()) {
    await topPage(page).getByRole('textbox').nth(index).click()
    await page.keyboard.type(text)
  }
  await press(page, '保存')

  await cell(page, '客户价').click()
  const names: string[] = []
  for (const index of [0, 1]) {
    await press(page, '新增')
    const name = topPage(page).locator('.basic-list__name').nth(index)
    // The names are read from the page, since the sales further down pick the customers by name.
    // The second one loses its price again, the first one keeps it.
    names.push((await name.textContent())!)
    await name.click()
    // The keys go to whatever has the focus, so typing has to wait for it.
    await expect(field(page, '客户价')).toBeFocused()
    await page.keyboard.type('1.2')
  }
  await section(page, names[1]).getByRole('button', { name: '删除' }).click()
  await press(page, '确认')
  await expect(cell(page, '客户价')).toContainText('1个')
  await saveWare(page)
  const [{ data }] = await server.requests('saveBasic')
  const { price } = data as { price: { id?: number }[] }
  // Prices that are already stored carry an id, new ones do not. Exactly one new entry may remain,
  // because the price of the removed customer must not be sent.
  expect(price.filter(({ id }) => !id)).toMatchObject([{ pricetype: 6, price: 1.2 }])

  // This customer's price was deleted, so the quantity prices apply: 3.00 for one piece, 2.50 for
  // 20.
  await sellTo(page, names[1], WATER.barcode)
  await expect(line(page)).toContainText('¥3.00')
  await typeOnKeypad(page, '数量', '20')
  await expect(line(page)).toContainText('¥2.50')
  await press(page, '返回')
  // The customer price wins over the quantity price: one piece costs 1.20 and not 3.00.
  await sellTo(page, names[0], WATER.barcode)
  await expect(line(page)).toContainText('¥1.20')
})

test('a price changed on another phone is overwritten only after a confirmation', async ({
  page,
  context,
  server,
}) => {
  const otherPhone = await openOtherPhone(context)
  // Both phones load the ware before either one saves it. The save on the first phone then makes
  // the copy on the other one outdated.
  for (const phone of [page, otherPhone]) {
    await signIn(phone)
    await editWare(phone, 'SP0001')
  }
  const saveOnOtherPhone = () =>
    topPage(otherPhone).locator('.lx-header').getByRole('button', { name: '保存' }).click()
  // A refused save changes nothing, so the next one is checked again for changes from another phone.
  await field(otherPhone, '商品编号').fill('SP0002')
  await saveOnOtherPhone()
  await expect(otherPhone.getByText('编号SP0002已被使用！')).toBeVisible()
  await field(otherPhone, '商品编号').fill('SP0001')

  await field(page, '零售价').fill('2.5')
  await saveWare(page)
  await field(otherPhone, '条码').fill('77001122')
  await saveOnOtherPhone()
  await expect(otherPhone.getByText('此信息已被他人修改，是否覆盖？')).toBeVisible()
  await otherPhone.getByRole('button', { name: '取消' }).click()
  // Declining the question must keep what was typed, so that the user can still decide.
  await expect(field(otherPhone, '条码')).toHaveValue('77001122')
  expect(await server.requests('saveBasic')).toHaveLength(2)
  await saveOnOtherPhone()
  // The question comes up again, because the earlier refusal did not settle anything.
  await otherPhone.getByRole('button', { name: '确认' }).click()
  await expect(otherPhone.getByText('保存成功！')).toBeVisible()
})

test('SKUs are created from properties, and each is sold at its own price', async ({ page }) => {
  await signIn(page)
  await editWare(page, 'SP0020')
  await openSection(page, '属性信息')
  await topPage(page).getByRole('checkbox', { name: '多种规格价格不同' }).click()
  await cell(page, '属性设置').click()
  await press(page, '下一步')
  await topPage(page).getByText('增加', { exact: true }).first().click()
  await expect(page.getByRole('dialog').getByRole('textbox')).toBeFocused()
  await page.keyboard.insertText('紫')
  await page.keyboard.press('Enter')
  // The new value is selected as soon as it is added, without another tap.
  await expect(topPage(page).getByRole('button', { name: '紫' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
  await press(page, '下一步')
  await press(page, '生成')
  await expect(topPage(page).locator('details')).toHaveCount(6)
  await openSection(page, '紫,大')
  await field(page, '条码').fill('77001')
  await field(page, '零售价').click()
  await page.keyboard.type('8.8')
  await press(page, '完成')
  await saveWare(page)

  await openBill(page, { page: 'billSale', billtype: 15004 })
  // The barcode was entered for this SKU alone, so scanning it must pick the SKU and its price of
  // 8.80.
  await scanGoods(page, '77001')
  await expect(line(page)).toContainText('紫,大')
  await expect(line(page)).toContainText('¥8.80')
})

/** Costs 6.00, but 4.80 for the regular customer. */
const CASK = '山泉矿泉水 5L家庭装'
const [REGULAR, OTHER] = ['福来黄记母婴用品生活馆', '永辉叶记烟酒行']

test('choosing a customer updates the prices of goods, also of those that are still being loaded', async ({
  page,
  server,
}) => {
  const pickCustomer = (name: string) => pickRecord(page, '客户', name)
  await signIn(page)
  // This caches the default store of new sales, so that later `searchBasic` requests are only about goods.
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await press(page, '返回')
  await press(page, '快速开单')
  await press(page, `选择${CASK}`)
  // Held before the goods are ordered, so that their data is still on its way when the customer is
  // chosen.
  const response = await server.holdResponse('searchBasic')
  await press(page, '下单(6)')
  await response.waitForRequest()
  // The request for the goods was sent before this choice. Its answer must still end up as the
  // price for this customer, 4.80 and not 6.00.
  await pickCustomer(REGULAR)
  await expectMessage(page, '价格已按客户更新！', () => response.release())
  await expect(line(page)).toContainText('¥4.80')
  await expectMessage(page, '价格已按客户更新！', () => pickCustomer(OTHER))
  await expect(line(page)).toContainText('¥6.00')
  await pickCustomer(REGULAR)
  await expect(line(page)).toContainText('¥4.80')

  await typeOnKeypad(page, '单价', '5')
  await pickCustomer(OTHER)
  await saveBill(page)
  const [{ data }] = await server.requests('kvsaSaveBill')
  // A price typed by hand stays when the customer changes: 5 is saved, not the 6.00 of the other
  // customer.
  expect(data).toMatchObject({ billsumto: 5, detail: [{ price: 5, pricetype: 0 }] })
})

/** Opens a new sale of goods that were sold just before, so that choosing a customer loads their price again. */
async function sellAgain(page: Page) {
  const collect = async () => {
    await press(page, '快速开单')
    await press(page, `选择${CASK}`)
    await press(page, '下单(6)')
    await expect(line(page)).toContainText('¥6.00')
  }
  await signIn(page)
  await collect()
  await pickRecord(page, '客户', OTHER)
  await saveBill(page)
  // The second sale stays open at 6.00, with no customer picked yet. The callers go on from there,
  // and the first sale already counts as one `kvsaSaveBill` request.
  await collect()
}

test('a price that arrives while a quantity is being typed is applied', async ({
  page,
  server,
}) => {
  await sellAgain(page)
  const response = await server.holdResponse('searchBasic')
  await pickRecord(page, '客户', REGULAR)
  await response.waitForRequest()
  await press(page, '数量')
  await press(page, '1')
  await response.release()
  // The price arrives after the first digit, when the quantity is 1.
  await expect(line(page)).toContainText('¥4.80')
  // The next digit must continue the number and not start a new one: 1 becomes 10, and 10 times
  // 4.80 is 48.00.
  await press(page, '0')
  await expect(line(page)).toContainText('¥48.00')
})

test('a sale is not posted if its price changes at that moment; the next tap posts it at the new price', async ({
  page,
  server,
}) => {
  await sellAgain(page)
  // Pays the full amount, 6.00 at this point. The payment has to follow when the price drops.
  await press(page, '全额')
  const response = await server.holdResponse('searchBasic')
  await pickRecord(page, '客户', REGULAR)
  await response.waitForRequest()
  // Tapped while the new price is still on its way. The client waits for it and then leaves the
  // sale open, so that the user sees the changed amount.
  await press(page, '记账')
  await expectMessage(page, '价格已按客户更新！', () => response.release())
  await expect(line(page)).toContainText('¥4.80')
  // The one request is the first sale from `sellAgain`.
  expect(await server.requests('kvsaSaveBill')).toHaveLength(1)

  await saveBill(page)
  const [, { data }] = await server.requests('kvsaSaveBill')
  // The amount paid has followed the price from 6.00 to 4.8, so the sale is still paid in full.
  expect(data).toMatchObject({ billsumto: 4.8, paysumto: 4.8 })
})
