/*
 * Takes staff through making, saving and posting bills, and checks the effect on the stock, on the
 * form and on the requests the server received. The helpers from billPage fill in the form, and
 * saveBill expects both the success message and the bill to close. Where a response is lost or
 * never comes, tests count the recorded kvsaSaveBill requests to prove that a bill is not posted
 * twice. Other tests cover drafts changed on two phones, shelves and batches, and how the page
 * scrolls to what needs attention.
 */
import type { Page } from '@playwright/test'
import {
  cell,
  openBill,
  openNewBill,
  pickRecord,
  press,
  saveBill,
  scanGoods,
  typeOnKeypad,
} from './billPage'
import {
  awaitResponse,
  barcodeOf,
  expect,
  expectMessage,
  goBack,
  openOtherPhone,
  openPage,
  openTab,
  search,
  signIn,
  test,
  topPage,
  waitUntilSettled,
} from './client'

const WATER = '6900000000097'
/** Kept in batches. */
const BIG_WATER = '6900000000194'

/**
 * The tab is opened inside the wait, so the figure is read after fresh data has arrived.
 */
async function readStock(page: Page) {
  await awaitResponse(page, 'getPageData', () => openTab(page, '库存'))
  // The page shows the stock in units of ten thousand, so a shown 1.25 becomes 12500. parseFloat
  // ignores any text after the number.
  return parseFloat((await topPage(page).locator('b').first().textContent())!) * 1e4
}

test('a sale reduces the stock', async ({ page }) => {
  await signIn(page)
  const before = await readStock(page)
  await openTab(page, '首页')
  await openNewBill(page, '销售单')
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
  // 200 pieces at 1.05 give the 210.00 expected below.
  await typeOnKeypad(page, '数量', '200')
  await typeOnKeypad(page, '单价', '1.05')
  await expect(topPage(page).getByText('¥210.00').last()).toBeVisible()
  await press(page, '全额')
  await expect(cell(page, '收款账户')).toContainText('现金')
  await saveBill(page)
  // Scaling the shown figure leaves rounding errors, so the difference is compared approximately.
  expect(before - (await readStock(page))).toBeCloseTo(200)
})

test('a sale to a member shows the membership card and its details', async ({ page }) => {
  await signIn(page)
  await openPage(page, { page: 'billList', billtype: 15004, billstate: 2 })
  await topPage(page).locator('.bill-card', { hasText: '福来黄记母婴用品生活馆' }).click()
  await cell(page, '会员卡').click()
  await expect(topPage(page).getByRole('heading')).toHaveText('会员信息')
  await expect(cell(page, '会员卡类型')).toContainText('银卡')
})

/** The stock of the water in a store, as a new loss bill shows it. */
async function stockIn(page: Page, store: string) {
  await openBill(page, { page: 'billLose', billtype: 15009 })
  await pickRecord(page, '出库仓库', store)
  await scanGoods(page, WATER)
  await awaitResponse(page, 'getBillStockQuantity', () => press(page, '详情'))
  // The cell's text starts with its four-character caption 库存数量. Cutting that off turns a text
  // such as 库存数量120瓶 into 120. The bill is then left without being saved, so measuring does not
  // change the stock.
  const quantity = parseFloat((await cell(page, '库存数量').textContent())!.slice(4))
  await press(page, '关闭')
  await press(page, '返回')
  return quantity
}

test('a transfer moves goods from one store to another', async ({ page }) => {
  await signIn(page)
  const before = [await stockIn(page, '主仓库'), await stockIn(page, '门店仓')]
  await openBill(page, { page: 'billAllot', billtype: 15017 })
  await pickRecord(page, '入库仓库', '门店仓')
  await pickRecord(page, '出库仓库', '主仓库')
  await scanGoods(page, WATER)
  await scanGoods(page, BIG_WATER)
  // The keypad helper works on the last row, so the 5 goes to the second goods. After that row is
  // deleted, the 12 goes to the first, and 12 is what each store's stock must change by.
  await typeOnKeypad(page, '数量', '5')
  await topPage(page).getByRole('button', { name: '删除' }).last().click()
  await typeOnKeypad(page, '数量', '12')
  await saveBill(page)
  expect([await stockIn(page, '主仓库'), await stockIn(page, '门店仓')]).toEqual([
    before[0] - 12,
    before[1] + 12,
  ])
})

async function addAccount(page: Page, name = '') {
  await press(page, '增加')
  await topPage(page).locator('.basic-list__name', { hasText: name }).first().click()
}

test('a receipt has one row per account, and an income can be paid into two accounts', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billGather', billtype: 15006 })
  await pickRecord(page, '客户')
  await addAccount(page, '现金')
  await addAccount(page, '微信')
  const amounts = topPage(page).getByRole('button', { name: '金额' })
  for (const [index, keys] of ['30', '12.5'].entries()) {
    // The second amount is tapped while the keypad is still open from the first, and 完成 is pressed
    // once for both. The helper typeOnKeypad would close it in between.
    await amounts.nth(index).click()
    for (const key of keys) await press(page, key)
  }
  await press(page, '完成')
  await expect(topPage(page).locator('.bill-footer')).toContainText('¥42.50')
  await saveBill(page)

  await openBill(page, { page: 'billIncome', billtype: 15020 })
  await addAccount(page)
  await typeOnKeypad(page, '金额', '99.9')
  // An income without a payer needs an account, so this first attempt must be refused.
  await press(page, '记账')
  await expect(page.getByText('不填写付款单位，必须填入付款账户!')).toBeVisible()
  await cell(page, '付款账户').click()
  await topPage(page).getByRole('textbox', { name: '现金' }).fill('33.3')
  // 全额 fills in what is still open: 99.9 less the 33.3 in cash leaves 66.6.
  await topPage(page).locator('.lx-field', { hasText: '微信' }).getByText('全额').click()
  await press(page, '确定')
  await expect(cell(page, '付款账户')).toContainText('现金银行多账户')
  await saveBill(page)

  const [receipt, income] = (await server.requests('kvsaSaveBill')).map(({ data }) => data)
  expect(receipt).toMatchObject({ billsumto: 42.5, detail: [{ sumto: 30 }, { sumto: 12.5 }] })
  // The income is sent with its own row of 99.9 first, followed by one row for each of the two
  // accounts.
  expect(income).toMatchObject({ detail: [{ sumto: 99.9 }, { sumto: 33.3 }, { sumto: 66.6 }] })
})

test('a sale whose response was lost is not posted twice', async ({ page, server }) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // After the error the form must still hold its goods, so that the user can try again.
  await expect(topPage(page).locator('.goods-line')).toHaveCount(1)

  await saveBill(page)
  // The second attempt reported success, yet one request was recorded: the client found the first
  // one posted.
  expect(await server.requests('kvsaSaveBill')).toHaveLength(1)
})

test('after leaving a sale whose response was lost, the next new sale reports it as saved', async ({
  page,
  server,
}) => {
  await signIn(page)
  const openSale = () => openBill(page, { page: 'billSale', billtype: 15004 })
  await openSale()
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
  // Noted before posting, because the message on the next new sale has to name this bill.
  const number = await topPage(page).getByRole('textbox', { name: '单据编号' }).inputValue()
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()

  // As if the phone had closed the client.
  await page.reload()
  await page.waitForFunction(() => window.lxapp?.isLogin)
  await openSale()
  await expect(page.getByText(`销售单${number}上次提交已成功，请勿重复录入！`)).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()

  // The message appears only once.
  await press(page, '返回')
  await openSale()
  // A dialog that has not appeared yet also counts as hidden, so the page must come to rest before
  // the check means anything.
  await waitUntilSettled(page)
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a sale whose response never arrives is found to be saved, on its page and after leaving it', async ({
  page,
  server,
}) => {
  await signIn(page)
  /** Posts a sale whose response never arrives. Returns its number. */
  const postSale = async () => {
    await openBill(page, { page: 'billSale', billtype: 15004 })
    await pickRecord(page, '客户')
    await scanGoods(page, WATER)
    // The response is never released. Waiting for the request below makes sure that the sale has
    // reached the server before the test goes on.
    const response = await server.holdResponse('kvsaSaveBill')
    await press(page, '记账')
    await response.waitForRequest()
    return topPage(page).getByRole('textbox', { name: '单据编号' }).inputValue()
  }
  // Here the page stays open and has to find out by itself that the sale was saved.
  await expectMessage(page, '保存成功！', postSale)
  await expect(topPage(page).locator('.lx-bill')).toHaveCount(0)

  const number = await postSale()
  // This time the user leaves before the page has found out, so the next new sale must bring the
  // news.
  await goBack(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await expect(page.getByText(`销售单${number}上次提交已成功，请勿重复录入！`)).toBeVisible()
  // Two sales, two requests: neither was sent again while its fate was unclear.
  expect(await server.requests('kvsaSaveBill')).toHaveLength(2)
})

test('posting a draft whose response was lost does not create a second bill', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '存为草稿')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // The draft is stored, but the client was told of an error. Changing the quantity now makes the
  // next save differ from the stored draft, so it has to update that bill.
  await typeOnKeypad(page, '数量', '5')
  await saveBill(page)
  const [draft, posted] = (await server.requests('kvsaSaveBill')).map(({ data }) => data)
  // The first save goes out with 0 as its id. The second must carry the id the draft was given, or
  // a new bill would be created.
  expect(draft).toMatchObject({ billid: 0, warequantity: 1 })
  expect(posted).toMatchObject({ billid: expect.any(Number), warequantity: 5 })
  // expect.any(Number) would accept 0 as well, so that value is ruled out separately.
  expect(posted).not.toMatchObject({ billid: 0 })
})

test('a draft that another phone has changed is replaced only after a confirmation', async ({
  page,
  context,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
  await saveBill(page, '存为草稿')
  const otherPhone = await openOtherPhone(context)
  await signIn(otherPhone)
  // Both phones open the same draft before either changes it, so the copy on the other phone is
  // outdated once this one saves.
  const drafts = [page, otherPhone].map(async (phone) => {
    await openPage(phone, { page: 'billList', billstate: 2 })
    await topPage(phone).locator('.bill-card', { hasText: '销售单' }).first().click()
    await expect(topPage(phone).locator('.goods-line')).toHaveCount(1)
  })
  await Promise.all(drafts)
  await typeOnKeypad(page, '数量', '3')
  await saveBill(page, '存为草稿')

  await typeOnKeypad(otherPhone, '数量', '5')
  const saves = () => server.requests('kvsaSaveBill')
  await press(otherPhone, '记账')
  await expect(otherPhone.getByText('此单据已被他人修改，是否覆盖？')).toBeVisible()
  await otherPhone.getByRole('button', { name: '取消' }).click()
  // The two saves are the new draft and its change to 3. The cancelled confirmation must not have
  // sent a third.
  expect(await saves()).toHaveLength(2)
  await press(otherPhone, '记账')
  await expectMessage(otherPhone, '保存成功！', () =>
    otherPhone.getByRole('button', { name: '确认' }).click(),
  )
  expect((await saves()).at(-1)).toMatchObject({ data: { warequantity: 5 } })
})

test('only shelves of the chosen store can be picked for a row', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billGet', billtype: 15010 })
  await scanGoods(page, WATER)
  await press(page, '详情')
  // Without a store there is nothing to choose shelves from, so the list must not open.
  await cell(page, '入库货位').click()
  await expect(page.getByText('请选择仓库!')).toBeVisible()
  await pickRecord(page, '入库仓库', '门店仓')
  await cell(page, '入库货位').click()
  const shelves = topPage(page).locator('.basic-list__name')
  // Reading all texts does not wait for rows, so the first one has to be visible beforehand.
  await expect(shelves.first()).toBeVisible()
  const shelvesOfStore = await shelves.allTextContents()
  await shelves.first().click()
  await expect(cell(page, '入库货位')).toContainText(shelvesOfStore[0])

  await pickRecord(page, '入库仓库', '主仓库')
  // A shelf belongs to one store, so changing the store must clear the shelf already picked for
  // the row.
  await expect(cell(page, '入库货位')).not.toContainText(shelvesOfStore[0])
  await cell(page, '入库货位').click()
  await expect(shelves.first()).toBeVisible()
  expect(await shelves.allTextContents()).not.toEqual(shelvesOfStore)
})

test('a batch that was bought can be picked when it is sold', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billBuy', billtype: 15001 })
  await pickRecord(page, '供应商')
  await scanGoods(page, BIG_WATER)
  await typeOnKeypad(page, '单价', '1.5')
  await press(page, '详情')
  // This number marks the purchased batch, and the sale below looks for it among the batches on
  // offer.
  await topPage(page).getByRole('textbox', { name: '批号' }).fill('B20261203')
  await press(page, '关闭')
  await saveBill(page)

  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await press(page, '添加商品')
  await search(page, BIG_WATER)
  // The search must narrow the list to one entry, since the click on 增加 fails if several buttons
  // match.
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
  await topPage(page).getByRole('button', { name: '增加' }).click()
  await press(page, '确定')
  await expect(topPage(page).locator('.goods-line')).toHaveCount(1)
  await press(page, '记账')
  await expect(page.getByText('请选择商品批次')).toBeVisible()
  await expect(topPage(page).locator('.goods-line.faulty')).toHaveCount(1)

  // The refused posting leads straight to the details of the faulty row, so 批号 can be tapped
  // without pressing 详情 first.
  await cell(page, '批号').click()
  await topPage(page).getByText('B20261203').click()
  await expect(cell(page, '批号')).toContainText('B20261203')
  await expect(topPage(page).locator('.faulty')).toHaveCount(0)
  await press(page, '关闭')
  await saveBill(page)
})

test('posting without a customer scrolls to that field and marks it until one is chosen', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  // Scrolling to the remark moves the customer field out of view. Without that, the later check
  // could pass though nothing had scrolled.
  await topPage(page).getByRole('textbox', { name: '单据备注' }).scrollIntoViewIfNeeded()
  await expect(cell(page, '客户')).not.toBeInViewport()
  await press(page, '记账')
  await expect(cell(page, '客户')).toBeInViewport({ ratio: 1 })
  await expect(topPage(page).locator('.faulty')).toHaveText('客户')

  await pickRecord(page, '客户')
  await expect(topPage(page).locator('.faulty')).toHaveCount(0)
})

test('each scan scrolls to its row, and a step back closes the keypad first', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billLose', billtype: 15009 })
  const lines = topPage(page).locator('.goods-line')
  for (const number of [1, 3, 4, 5, 6, 7]) {
    await scanGoods(page, barcodeOf(number))
    await expect(lines.last()).toBeInViewport({ ratio: 1 })
    await expect(topPage(page).getByRole('button', { name: '扫码枪' })).toBeInViewport({ ratio: 1 })
  }
  // The goods of the first row are scanned again, typed as a scanner would. No row is added; its
  // quantity goes from 1 to 2, and the page scrolls back up to it.
  await page.keyboard.type(WATER)
  await page.keyboard.press('Enter')
  await expect(lines.first()).toBeInViewport()
  await expect(lines.first()).toContainText('2瓶')

  await lines.first().getByRole('button', { name: '数量' }).click()
  await press(page, '8')
  // The step back is used up by closing the keypad. The bill stays open and keeps the 8 typed so
  // far.
  await goBack(page)
  await expect(topPage(page).getByRole('button', { name: '完成' })).toHaveCount(0)
  await expect(lines.first()).toContainText('8瓶')

  // Scanning must still work after the keypad was closed this way: new goods bring the six rows to
  // seven.
  await page.keyboard.type('6900000000776')
  await page.keyboard.press('Enter')
  await expect(lines).toHaveCount(7)
})
