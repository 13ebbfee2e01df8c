import type { Page } from '@playwright/test'
import { cell, openBill, pick, press, save, scan, tapBill, type } from './billPage'
import {
  answered,
  expect,
  goBack,
  open,
  otherPhone,
  search,
  settled,
  signIn,
  test,
  told,
  top,
} from './client'

const WATER = '6900000000097'
/** Kept in batches. */
const BIG_WATER = '6900000000194'

async function stockTab(page: Page) {
  await answered(page, 'getPageData', () => page.getByRole('tab', { name: '库存' }).click())
  return parseFloat((await top(page).locator('b').first().textContent())!) * 1e4
}

test('a sale reduces the stock', async ({ page }) => {
  await signIn(page)
  const before = await stockTab(page)
  await page.getByRole('tab', { name: '首页' }).click()
  await tapBill(page, '销售单')
  await pick(page, '客户')
  await scan(page, WATER)
  await type(page, '数量', '200')
  await type(page, '单价', '1.05')
  await expect(top(page).getByText('¥210.00').last()).toBeVisible()
  await press(page, '全额')
  await expect(cell(page, '收款账户')).toContainText('现金')
  await save(page)
  expect(before - (await stockTab(page))).toBeCloseTo(200)
})

test('a sale to a member shows the membership card and its details', async ({ page }) => {
  await signIn(page)
  await open(page, { page: 'billList', billtype: 15004, billstate: 2 })
  await top(page).locator('.bill-card', { hasText: '福来黄记母婴用品生活馆' }).click()
  await cell(page, '会员卡').click()
  await expect(top(page).getByRole('heading')).toHaveText('会员信息')
  await expect(cell(page, '会员卡类型')).toContainText('银卡')
})

/** The stock of the water in a store, as a new loss bill shows it. */
async function held(page: Page, store: string) {
  await openBill(page, { page: 'billLose', billtype: 15009 })
  await pick(page, '出库仓库', store)
  await scan(page, WATER)
  await answered(page, 'getBillStockQuantity', () => press(page, '详情'))
  const quantity = parseFloat((await cell(page, '库存数量').textContent())!.slice(4))
  await press(page, '关闭')
  await press(page, '返回')
  return quantity
}

test('a transfer moves goods from one store to another', async ({ page }) => {
  await signIn(page)
  const before = [await held(page, '主仓库'), await held(page, '门店仓')]
  await openBill(page, { page: 'billAllot', billtype: 15017 })
  await pick(page, '入库仓库', '门店仓')
  await pick(page, '出库仓库', '主仓库')
  await scan(page, WATER)
  await scan(page, BIG_WATER)
  await type(page, '数量', '5')
  await top(page).getByRole('button', { name: '删除' }).last().click()
  await type(page, '数量', '12')
  await save(page)
  expect([await held(page, '主仓库'), await held(page, '门店仓')]).toEqual([
    before[0] - 12,
    before[1] + 12,
  ])
})

async function addAccount(page: Page, name = '') {
  await press(page, '增加')
  await top(page).locator('.basic-list__name', { hasText: name }).first().click()
}

test('a receipt has one row per account, and an income can be paid into two accounts', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billGather', billtype: 15006 })
  await pick(page, '客户')
  await addAccount(page, '现金')
  await addAccount(page, '微信')
  const amounts = top(page).getByRole('button', { name: '金额' })
  for (const [place, keys] of ['30', '12.5'].entries()) {
    await amounts.nth(place).click()
    for (const key of keys) await press(page, key)
  }
  await press(page, '完成')
  await expect(top(page).locator('.bill-footer')).toContainText('¥42.50')
  await save(page)

  await openBill(page, { page: 'billIncome', billtype: 15020 })
  await addAccount(page)
  await type(page, '金额', '99.9')
  await press(page, '记账')
  await expect(page.getByText('不填写付款单位，必须填入付款账户!')).toBeVisible()
  await cell(page, '付款账户').click()
  await top(page).getByRole('textbox', { name: '现金' }).fill('33.3')
  await top(page).locator('.lx-field', { hasText: '微信' }).getByText('全额').click()
  await press(page, '确定')
  await expect(cell(page, '付款账户')).toContainText('现金银行多账户')
  await save(page)

  const [receipt, income] = (await server.requests('kvsaSaveBill')).map(({ data }) => data)
  expect(receipt).toMatchObject({ billsumto: 42.5, detail: [{ sumto: 30 }, { sumto: 12.5 }] })
  expect(income).toMatchObject({ detail: [{ sumto: 99.9 }, { sumto: 33.3 }, { sumto: 66.6 }] })
})

test('a sale whose response was lost is not posted twice', async ({ page, server }) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await scan(page, WATER)
  await server.order({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await expect(top(page).locator('.goods-line')).toHaveCount(1)

  await save(page)
  expect(await server.requests('kvsaSaveBill')).toHaveLength(1)
})

test('after leaving a sale whose response was lost, the next new sale reports it as saved', async ({
  page,
  server,
}) => {
  await signIn(page)
  const openSale = () => openBill(page, { page: 'billSale', billtype: 15004 })
  await openSale()
  await pick(page, '客户')
  await scan(page, WATER)
  const number = await top(page).getByRole('textbox', { name: '单据编号' }).inputValue()
  await server.order({ method: 'kvsaSaveBill', times: 1, lost: true })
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
  await settled(page)
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a sale whose response never arrives is found to be saved, on its page and after leaving it', async ({
  page,
  server,
}) => {
  await signIn(page)
  /** Posts a sale whose response never arrives. Returns its number. */
  const post = async () => {
    await openBill(page, { page: 'billSale', billtype: 15004 })
    await pick(page, '客户')
    await scan(page, WATER)
    const answer = await server.hold('kvsaSaveBill')
    await press(page, '记账')
    await answer.asked()
    return top(page).getByRole('textbox', { name: '单据编号' }).inputValue()
  }
  await told(page, '保存成功！', post)
  await expect(top(page).locator('.lx-bill')).toHaveCount(0)

  const number = await post()
  await goBack(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await expect(page.getByText(`销售单${number}上次提交已成功，请勿重复录入！`)).toBeVisible()
  expect(await server.requests('kvsaSaveBill')).toHaveLength(2)
})

test('posting a draft whose response was lost does not create a second bill', async ({
  page,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await scan(page, WATER)
  await server.order({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '存为草稿')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await type(page, '数量', '5')
  await save(page)
  const [draft, posted] = (await server.requests('kvsaSaveBill')).map(({ data }) => data)
  expect(draft).toMatchObject({ billid: 0, warequantity: 1 })
  expect(posted).toMatchObject({ billid: expect.any(Number), warequantity: 5 })
  expect(posted).not.toMatchObject({ billid: 0 })
})

test('a draft that another phone has changed is replaced only after a confirmation', async ({
  page,
  context,
  server,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await scan(page, WATER)
  await save(page, '存为草稿')
  const other = await otherPhone(context)
  await signIn(other)
  const drafts = [page, other].map(async (phone) => {
    await open(phone, { page: 'billList', billstate: 2 })
    await top(phone).locator('.bill-card', { hasText: '销售单' }).first().click()
    await expect(top(phone).locator('.goods-line')).toHaveCount(1)
  })
  await Promise.all(drafts)
  await type(page, '数量', '3')
  await save(page, '存为草稿')

  await type(other, '数量', '5')
  const saves = () => server.requests('kvsaSaveBill')
  await press(other, '记账')
  await expect(other.getByText('此单据已被他人修改，是否覆盖？')).toBeVisible()
  await other.getByRole('button', { name: '取消' }).click()
  expect(await saves()).toHaveLength(2)
  await press(other, '记账')
  await told(other, '保存成功！', () => other.getByRole('button', { name: '确认' }).click())
  expect((await saves()).at(-1)).toMatchObject({ data: { warequantity: 5 } })
})

test('only shelves of the chosen store can be picked for a row', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billGet', billtype: 15010 })
  await scan(page, WATER)
  await press(page, '详情')
  await cell(page, '入库货位').click()
  await expect(page.getByText('请选择仓库!')).toBeVisible()
  await pick(page, '入库仓库', '门店仓')
  await cell(page, '入库货位').click()
  const shelves = top(page).locator('.basic-list__name')
  await expect(shelves.first()).toBeVisible()
  const here = await shelves.allTextContents()
  await shelves.first().click()
  await expect(cell(page, '入库货位')).toContainText(here[0])

  await pick(page, '入库仓库', '主仓库')
  await expect(cell(page, '入库货位')).not.toContainText(here[0])
  await cell(page, '入库货位').click()
  await expect(shelves.first()).toBeVisible()
  expect(await shelves.allTextContents()).not.toEqual(here)
})

test('a batch that was bought can be picked when it is sold', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billBuy', billtype: 15001 })
  await pick(page, '供应商')
  await scan(page, BIG_WATER)
  await type(page, '单价', '1.5')
  await press(page, '详情')
  await top(page).getByRole('textbox', { name: '批号' }).fill('B20261203')
  await press(page, '关闭')
  await save(page)

  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await press(page, '添加商品')
  await search(page, BIG_WATER)
  await expect(top(page).locator('.pick-ware')).toHaveCount(1)
  await top(page).getByRole('button', { name: '增加' }).click()
  await press(page, '确定')
  await expect(top(page).locator('.goods-line')).toHaveCount(1)
  await press(page, '记账')
  await expect(page.getByText('请选择商品批次')).toBeVisible()
  await expect(top(page).locator('.goods-line.faulty')).toHaveCount(1)

  await cell(page, '批号').click()
  await top(page).getByText('B20261203').click()
  await expect(cell(page, '批号')).toContainText('B20261203')
  await expect(top(page).locator('.faulty')).toHaveCount(0)
  await press(page, '关闭')
  await save(page)
})

test('posting without a customer scrolls to that field and marks it until one is chosen', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await top(page).getByRole('textbox', { name: '单据备注' }).scrollIntoViewIfNeeded()
  await expect(cell(page, '客户')).not.toBeInViewport()
  await press(page, '记账')
  await expect(cell(page, '客户')).toBeInViewport({ ratio: 1 })
  await expect(top(page).locator('.faulty')).toHaveText('客户')

  await pick(page, '客户')
  await expect(top(page).locator('.faulty')).toHaveCount(0)
})

test('each scan scrolls to its row, and a step back closes the keypad first', async ({ page }) => {
  await signIn(page)
  await openBill(page, { page: 'billLose', billtype: 15009 })
  const lines = top(page).locator('.goods-line')
  for (const number of [1, 3, 4, 5, 6, 7]) {
    await scan(page, String(6900000000000 + number * 97))
    await expect(lines.last()).toBeInViewport({ ratio: 1 })
    await expect(top(page).getByRole('button', { name: '扫码枪' })).toBeInViewport({ ratio: 1 })
  }
  await page.keyboard.type(WATER)
  await page.keyboard.press('Enter')
  await expect(lines.first()).toBeInViewport()
  await expect(lines.first()).toContainText('2瓶')

  await lines.first().getByRole('button', { name: '数量' }).click()
  await press(page, '8')
  await goBack(page)
  await expect(top(page).getByRole('button', { name: '完成' })).toHaveCount(0)
  await expect(lines.first()).toContainText('8瓶')

  await page.keyboard.type('6900000000776')
  await page.keyboard.press('Enter')
  await expect(lines).toHaveCount(7)
})
