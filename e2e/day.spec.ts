/*
 * Plays through a trading day in one test: new partners and goods, purchases, sales, returns, a
 * transfer, a stock check and payments. Every saving command goes through a wrapper that has the
 * server refuse it, lose its response or answer late. Commands may therefore be sent more than
 * once, and the stock and debts at the end show whether any of them took effect twice. The steps
 * build on each other, so changing a quantity, price or payment changes the expected figures.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, press, scanGoods, total, typeOnKeypad } from './billPage'
import type { FaultOrder } from '../devserver/world'
import {
  awaitResponse,
  expect,
  openPage,
  search,
  signIn,
  test,
  topPage,
  type Server,
} from './client'
import { openGoodsList } from './warePage'

const CODE = '77001122'
const CUSTOMER = '老陈小吃店'
const SUPPLIER = '海峡批发行'

/** Returns a function that repeats commands until they succeed. In turn they are refused, unanswered or slow. */
function repeatOnBadNetwork(page: Page, server: Server) {
  const faults: (Omit<FaultOrder, 'method'> | undefined)[] = [
    { error_code: -5, msg: '今天太忙！' },
    { lost: true, msg: '服务器繁忙，请稍后重试！' },
    undefined,
  ]
  // The count runs on across all commands of the test, so the fault depends on the position of a
  // command. The customer is refused, the supplier loses its response, the goods are slow, and the
  // purchase starts again with a refusal. Adding a step shifts the faults of all later ones.
  let commandCount = 0
  return async (method: string, action: () => Promise<void>) => {
    const fault = faults[commandCount++ % faults.length]
    if (fault) {
      // The fault hits one request only, so repeating the same action gets through. Its message
      // must be visible first, which proves that the fault really happened.
      await server.setFaults({ ...fault, method, times: 1 })
      await action()
      await expect(page.getByText(fault.msg!)).toBeVisible()
      return action()
    }
    // The response is late, and the user taps impatiently.
    const response = await server.holdResponse(method)
    await action()
    await response.waitForRequest()
    // Clicks at a position do not wait for a button to be ready, unlike clicks on a locator. They
    // land even while the client is busy and must not cause a second command.
    await page.mouse.click(300, 640)
    await page.mouse.click(300, 640)
    await response.release()
  }
}

const record = (page: Page, name: string) =>
  topPage(page).locator('.basic-list__name').getByText(name, { exact: true })

async function choose(page: Page, title: string, name: string) {
  await cell(page, title).click()
  // Only the partners created in this test are searched for; stores are picked from the list as it
  // opens.
  if (name === CUSTOMER || name === SUPPLIER) await search(page, name)
  await record(page, name).click()
  await expect(cell(page, title)).toContainText(name)
}

/** The stock of the new goods in a store. */
async function stockIn(page: Page, store: string) {
  await openPage(page, { page: 'stockWare', searchstr: CODE })
  await press(page, '筛选')
  await cell(page, '仓库').click()
  await topPage(page).getByText(store, { exact: true }).click()
  // The text below is read once, so the filtered list must have arrived first, or the stock of all
  // stores could be read.
  await awaitResponse(page, 'getPageData', () => press(page, '确定'))
  const ware = topPage(page).locator('.stock-ware__card')
  await expect(ware).toHaveCount(1)
  // Takes what stands between 库存: and 个 and returns it as text, so expected values are strings
  // too. The test fails here if the card has no such text.
  return (await ware.textContent())!.match(/库存:(\S+)个/)![1]
}

async function debtOf(page: Page, list: 'receiveList' | 'payableList', partner: string) {
  await openPage(page, { page: list })
  await search(page, partner)
  const sums = topPage(page).locator('.figure-row b')
  // The wanted sum is the second figure in the list of receivables but the first in the list of
  // payables.
  return (await sums.nth(list === 'receiveList' ? 1 : 0).textContent())!.trim()
}

test('after a day on a bad network, stock and debts are correct', async ({ page, server }) => {
  test.slow()
  const repeatUntilDone = repeatOnBadNetwork(page, server)
  const submitBar = topPage(page).locator('.lx-submit-bar')
  const saveRecord = () =>
    repeatUntilDone('saveBasic', () =>
      submitBar.getByRole('button', { name: '保存', exact: true }).click(),
    )
  const postBill = async (button = '记账') => {
    await repeatUntilDone('kvsaSaveBill', () => press(page, button))
    // A posted bill closes. After a refusal or a lost response it stays open, which is what allows
    // the same button to be pressed again.
    await expect(topPage(page).locator('.lx-bill')).toHaveCount(0)
  }
  await signIn(page)

  for (const [basictype, name] of [
    [1002, CUSTOMER],
    [1003, SUPPLIER],
  ] as const) {
    await openPage(page, { page: 'basicList', basictype })
    await press(page, '新增')
    // The keyboard types into whatever has the focus, so the name would be lost if typing began
    // earlier.
    await expect(topPage(page).getByRole('textbox').first()).toBeFocused()
    await page.keyboard.type(name)
    await saveRecord()
    await expect(record(page, name)).toBeVisible()
  }
  await openGoodsList(page)
  await press(page, '新增')
  await topPage(page).getByLabel('名称', { exact: true }).fill('手工鱼丸')
  await topPage(page).getByLabel('条码', { exact: true }).first().fill(CODE)
  await cell(page, '基本单位').click()
  await page.getByRole('button', { name: '确认' }).click()
  await saveRecord()
  await expect(topPage(page).getByRole('searchbox')).toBeVisible()

  /** Fills in a bill for the new goods. `paid` is paid at once, in cash. */
  const fillBill = async (
    name: string,
    billtype: number,
    figures: string[],
    cells: Record<string, string>,
    paid?: string,
  ) => {
    await openBill(page, { page: name, billtype })
    for (const [title, chosen] of Object.entries(cells)) await choose(page, title, chosen)
    await scanGoods(page, CODE)
    // The first figure is the quantity and the second the price. A transfer gives only a quantity.
    for (const [index, keys] of figures.entries())
      await typeOnKeypad(page, ['数量', '单价'][index], keys)
    if (!paid) return
    await cell(page, '款账户').click()
    await topPage(page).getByRole('textbox', { name: '现金' }).fill(paid)
    await press(page, '确定')
  }
  // 100 pieces at 2 cost 200, and 80 is paid at once, which leaves a debt of 120. Returning 10
  // pieces below lowers it to 100.
  await fillBill('billBuy', 15001, ['100', '2'], { 供应商: SUPPLIER, 入库仓库: '主仓库' }, '80')
  await postBill()
  await fillBill('billBuyBack', 15002, ['10', '2'], { 供应商: SUPPLIER, 出库仓库: '主仓库' })
  await postBill()
  // 30 pieces at 3.5 come to 105, less 50 paid, so 55 remains. The bill is first saved as a draft,
  // then opened from the list and posted, and the open sum must survive that.
  await fillBill('billSale', 15004, ['30', '3.5'], { 客户: CUSTOMER, 出库仓库: '主仓库' }, '50')
  await postBill('存为草稿')
  await openPage(page, { page: 'billList', billstate: 2 })
  await topPage(page).locator('.bill-card', { hasText: CUSTOMER }).click()
  await expect(total(page, '未收金额')).toContainText('55.00')
  await postBill()
  // Two pieces returned at 3.5 take 7 off the 55, so the customer owes 48.
  await fillBill('billSaleBack', 15005, ['2', '3.5'], { 客户: CUSTOMER, 入库仓库: '主仓库' })
  await postBill()
  await fillBill('billAllot', 15017, ['20'], { 出库仓库: '主仓库', 入库仓库: '门店仓' })
  await postBill()

  await openPage(page, { page: 'stockCheck' })
  await cell(page, '盘点仓库').click()
  await record(page, '门店仓').click()
  // The transfer brought 20 pieces to this store, but only 19 are scanned, one per pass. The check
  // must therefore correct the stock by one.
  for (let count = 0; count < 19; count++) {
    await page.keyboard.type(CODE)
    await page.keyboard.press('Enter')
  }
  await expect(topPage(page).getByText('盘点库存：19')).toBeVisible()
  await repeatUntilDone('kvsaSaveCheck', () => press(page, '保存结果'))
  await expect(page.getByText(/^保存盘点单/)).toBeVisible()
  await repeatUntilDone('kvsaOverCheck', () => press(page, '生成盘点单'))
  await expect(topPage(page).getByRole('button', { name: '生成盘点单' })).toHaveCount(0)

  // Receiving 40 lowers the customer's 48 to 8, and paying 50 lowers the debt to the supplier from
  // 100 to 50.
  for (const [name, billtype, partner, sum] of [
    ['billGather', 15006, { 客户: CUSTOMER }, '40'],
    ['billPay', 15003, { 供应商: SUPPLIER }, '50'],
  ] as const) {
    await openBill(page, { page: name, billtype })
    for (const [title, chosen] of Object.entries(partner)) await choose(page, title, chosen)
    await press(page, '增加')
    await record(page, '现金').click()
    await typeOnKeypad(page, '金额', sum)
    await postBill()
  }

  // The main store holds 100 - 10 - 30 + 2 - 20 = 42. A purchase, sale or transfer carried out
  // twice would show up here.
  expect(await stockIn(page, '主仓库')).toBe('42')
  expect(await stockIn(page, '门店仓')).toBe('19')
  expect(await debtOf(page, 'receiveList', CUSTOMER)).toBe('¥ 8')
  expect(await debtOf(page, 'payableList', SUPPLIER)).toBe('¥ 50')
})
