import type { Page } from '@playwright/test'
import { cell, openBill, press, scan, total, type } from './billPage'
import type { FaultOrder } from '../devserver/world'
import { answered, expect, open, search, signIn, test, top, type Server } from './client'
import { openGoods } from './warePage'

const CODE = '77001122'
const CUSTOMER = '老陈小吃店'
const SUPPLIER = '海峡批发行'

/**
 * Returns a function that repeats a command until it succeeds. In turn, the command is refused, its response is lost,
 * or its response is late.
 */
function onBadNetwork(page: Page, server: Server) {
  const faults: (Omit<FaultOrder, 'method'> | undefined)[] = [
    { error_code: -5, msg: '今天太忙！' },
    { lost: true, msg: '服务器繁忙，请稍后重试！' },
    undefined,
  ]
  let commands = 0
  return async (method: string, act: () => Promise<void>) => {
    const fault = faults[commands++ % faults.length]
    if (fault) {
      await server.order({ ...fault, method, times: 1 })
      await act()
      await expect(page.getByText(fault.msg!)).toBeVisible()
      return act()
    }
    const late = await server.hold(method)
    await act()
    await late.asked()
    await page.mouse.click(300, 640)
    await page.mouse.click(300, 640)
    await late.release()
  }
}

const record = (page: Page, name: string) =>
  top(page).locator('.basic-list__name').getByText(name, { exact: true })

async function choose(page: Page, title: string, name: string) {
  await cell(page, title).click()
  if (name === CUSTOMER || name === SUPPLIER) await search(page, name)
  await record(page, name).click()
  await expect(cell(page, title)).toContainText(name)
}

/** The stock of the new goods in a store. */
async function held(page: Page, store: string) {
  await open(page, { page: 'stockWare', searchstr: CODE })
  await press(page, '筛选')
  await cell(page, '仓库').click()
  await top(page).getByText(store, { exact: true }).click()
  await answered(page, 'getPageData', () => press(page, '确定'))
  const ware = top(page).locator('.stock-ware__card')
  await expect(ware).toHaveCount(1)
  return (await ware.textContent())!.match(/库存:(\S+)个/)![1]
}

async function owed(page: Page, list: 'receiveList' | 'payableList', partner: string) {
  await open(page, { page: list })
  await search(page, partner)
  const sums = top(page).locator('.figure-row b')
  return (await sums.nth(list === 'receiveList' ? 1 : 0).textContent())!.trim()
}

test('after a day on a bad network, stock and debts are correct', async ({ page, server }) => {
  test.slow()
  const insist = onBadNetwork(page, server)
  const bar = top(page).locator('.lx-submit-bar')
  const keep = () =>
    insist('saveBasic', () => bar.getByRole('button', { name: '保存', exact: true }).click())
  const post = async (how = '记账') => {
    await insist('kvsaSaveBill', () => press(page, how))
    await expect(top(page).locator('.lx-bill')).toHaveCount(0)
  }
  await signIn(page)

  for (const [basictype, name] of [
    [1002, CUSTOMER],
    [1003, SUPPLIER],
  ] as const) {
    await open(page, { page: 'basicList', basictype })
    await press(page, '新增')
    await expect(top(page).getByRole('textbox').first()).toBeFocused()
    await page.keyboard.type(name)
    await keep()
    await expect(record(page, name)).toBeVisible()
  }
  await openGoods(page)
  await press(page, '新增')
  await top(page).getByLabel('名称', { exact: true }).fill('手工鱼丸')
  await top(page).getByLabel('条码', { exact: true }).first().fill(CODE)
  await cell(page, '基本单位').click()
  await page.getByRole('button', { name: '确认' }).click()
  await keep()
  await expect(top(page).getByRole('searchbox')).toBeVisible()

  /** Fills in a bill for the new goods. `paid` is paid at once, in cash. */
  const write = async (
    name: string,
    billtype: number,
    figures: string[],
    cells: Record<string, string>,
    paid?: string,
  ) => {
    await openBill(page, { page: name, billtype })
    for (const [title, chosen] of Object.entries(cells)) await choose(page, title, chosen)
    await scan(page, CODE)
    for (const [place, keys] of figures.entries()) await type(page, ['数量', '单价'][place], keys)
    if (!paid) return
    await cell(page, '款账户').click()
    await top(page).getByRole('textbox', { name: '现金' }).fill(paid)
    await press(page, '确定')
  }
  await write('billBuy', 15001, ['100', '2'], { 供应商: SUPPLIER, 入库仓库: '主仓库' }, '80')
  await post()
  await write('billBuyBack', 15002, ['10', '2'], { 供应商: SUPPLIER, 出库仓库: '主仓库' })
  await post()
  await write('billSale', 15004, ['30', '3.5'], { 客户: CUSTOMER, 出库仓库: '主仓库' }, '50')
  await post('存为草稿')
  await open(page, { page: 'billList', billstate: 2 })
  await top(page).locator('.bill-card', { hasText: CUSTOMER }).click()
  await expect(total(page, '未收金额')).toContainText('55.00')
  await post()
  await write('billSaleBack', 15005, ['2', '3.5'], { 客户: CUSTOMER, 入库仓库: '主仓库' })
  await post()
  await write('billAllot', 15017, ['20'], { 出库仓库: '主仓库', 入库仓库: '门店仓' })
  await post()

  await open(page, { page: 'stockCheck' })
  await cell(page, '盘点仓库').click()
  await record(page, '门店仓').click()
  for (let count = 0; count < 19; count++) {
    await page.keyboard.type(CODE)
    await page.keyboard.press('Enter')
  }
  await expect(top(page).getByText('盘点库存：19')).toBeVisible()
  await insist('kvsaSaveCheck', () => press(page, '保存结果'))
  await expect(page.getByText(/^保存盘点单/)).toBeVisible()
  await insist('kvsaOverCheck', () => press(page, '生成盘点单'))
  await expect(top(page).getByRole('button', { name: '生成盘点单' })).toHaveCount(0)

  for (const [name, billtype, partner, sum] of [
    ['billGather', 15006, { 客户: CUSTOMER }, '40'],
    ['billPay', 15003, { 供应商: SUPPLIER }, '50'],
  ] as const) {
    await openBill(page, { page: name, billtype })
    for (const [title, chosen] of Object.entries(partner)) await choose(page, title, chosen)
    await press(page, '增加')
    await record(page, '现金').click()
    await type(page, '金额', sum)
    await post()
  }

  expect(await held(page, '主仓库')).toBe('42')
  expect(await held(page, '门店仓')).toBe('19')
  expect(await owed(page, 'receiveList', CUSTOMER)).toBe('¥ 8')
  expect(await owed(page, 'payableList', SUPPLIER)).toBe('¥ 50')
})
