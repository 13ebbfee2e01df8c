import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'
import { createPrintTool, type PrintTask } from '../devserver/printTool'
import { expect, signIn, test, top } from './client'

const openSetup = (page: Page) =>
  page.evaluate(() => void window.lxapp!.openPage({ page: 'printSetup', dyncMode: true }))

const sale = {
  单据编号: 'XS-20261222-0007',
  单据日期: '2026-12-22 17:42:10',
  客户: '永辉黄记母婴用品生活馆',
  经手人: '王芳',
  合计数量: 5,
  优惠金额: 1.5,
  单据金额: 138.5,
  已付金额: 100,
  未付金额: 38.5,
  客服电话: '400-800-0000',
  明细数据: [
    {
      商品名称: '纯棉短袖圆领男女同款宽松夏季打底衫',
      商品单位: '件',
      商品属性: '红 L',
      数量: 3,
      税后单价: 39,
      税后金额: 117,
    },
    { 商品名称: '矿泉水', 商品单位: '箱', 商品属性: '', 数量: 2, 税后单价: 11.5, 税后金额: 23 },
  ],
}

/** What became of the print: whether the text reached the printer. */
const print = (page: Page, template = 'mobile_print_15004') =>
  page.evaluate(([name, record]) => window.lxapp!.posPrinter.templatePrint(name, record), [
    template,
    sale,
  ] as const)

test.describe('on the receipt printer', () => {
  test.beforeEach(async ({ page }) => {
    await page.addInitScript({ path: 'devserver/standins/container.js' })
    await signIn(page)
    await expect.poll(() => page.evaluate(() => window.lxapp!.isLogin)).toBe(true)
  })

  test('a printer is found and chosen, then a receipt comes out of it', async ({ page }) => {
    expect(await print(page)).toBe(false)
    await expect(page.getByText('请先在打印设置中选择打印机！')).toBeVisible()

    await openSetup(page)
    const setup = top(page)
    await expect(setup.getByRole('status')).toHaveText('搜索蓝牙设备')
    await setup.getByRole('button', { name: '刷新' }).click()
    await expect(setup.getByRole('status')).toHaveText('搜索完成')
    await setup.getByText('蓝牙名称：收银台小票机').click()
    await expect(setup.getByRole('status')).toHaveText('连接成功！')

    expect(await print(page)).toBe(true)
    await expect(page.locator('.paper')).toBeVisible()
    expect(await page.locator('.paper > div').allTextContents()).toEqual([
      '福来百货商行',
      '销售单 XS-20261222-0007',
      '日期：2026-12-22 17:42:10',
      '客户：永辉黄记母婴用品生活馆',
      '经手人：王芳',
      '--------------------------------',
      '  数量      单价      金额',
      '1 纯棉短袖圆领男女同款宽松夏季打底衫(件) 红 L',
      '  3         39        117',
      '2 矿泉水(箱) ',
      '  2         11.5      23',
      '--------------------------------',
      '合计数量：5',
      '优惠金额：1.5',
      '单据金额：138.5',
      '已付金额：100',
      '未付金额：38.5',
      '客服电话：400-800-0000',
      '谢谢惠顾，欢迎再次光临！',
    ])
  })

  test('what keeps a receipt from being printed is told', async ({ page, server }) => {
    await page.evaluate(() => window.lxapp!.posPrinter.bond('00:11'))
    await page.evaluate(() => (window.printerFault = '打印机缺纸！'))
    expect(await print(page)).toBe(true)
    await expect(page.getByText('打印机缺纸！')).toBeVisible()
    await page.getByRole('button', { name: '确认' }).click()

    expect(await print(page, 'mobile_print_1')).toBe(false)
    await expect(page.getByText('打印模版不存在，请在后台系统设置打印模版！')).toBeVisible()
    await page.getByRole('button', { name: '确认' }).click()

    await server.order({ method: 'getSystem', delay: 1000 })
    const first = print(page)
    expect(await print(page)).toBe(false)
    await expect(page.getByText('打印中，请稍后！')).toBeVisible()
    expect(await first).toBe(true)
  })
})

test('printers of the network are kept, tested and chosen', async ({ page }) => {
  const tasks: PrintTask[] = []
  const tool = createPrintTool((task) => tasks.push(task)).listen(0, 'localhost')
  await once(tool, 'listening')
  const { port } = tool.address() as AddressInfo

  await signIn(page)
  await expect.poll(() => page.evaluate(() => window.lxapp!.isLogin)).toBe(true)
  await page.evaluate((value) => {
    const key = `kvsm${window.lxapp!.tenant_app_id}net_printer_port`
    localStorage.setItem(key, JSON.stringify({ value }))
  }, port)
  await openSetup(page)
  const setup = top(page)
  await setup.getByRole('tab', { name: '网络打印机' }).click()
  await setup.getByRole('button', { name: '新增' }).click()
  await expect(setup.getByLabel('打印机名称')).toHaveValue('网络打印机1')
  await setup.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('请输入打印机地址！')).toBeVisible()

  const address = setup.getByLabel('打印机地址')
  await address.fill('localhost')
  await setup.getByRole('button', { name: '测试' }).click()
  await expect(page.getByText('链接成功！')).toBeVisible()
  expect(tasks).toEqual([{ type: 5, groupid: 57, actionid: 15004, data: {} }])
  await setup.getByRole('button', { name: '保存' }).click()
  await setup.getByRole('button', { name: '选择' }).click()
  await expect(setup.getByRole('button', { name: '选择' })).toHaveCount(0)

  tool.close()
  tool.closeAllConnections()
  await setup.getByText('网络打印机1').click()
  await setup.getByRole('button', { name: '测试' }).click()
  await expect(page.getByText('链接失败！')).toBeVisible()
  await setup.getByRole('button', { name: '删除' }).click()
  await expect(setup.getByText('网络打印机1')).toHaveCount(0)
})

declare global {
  interface Window {
    printerFault?: string
  }
}
