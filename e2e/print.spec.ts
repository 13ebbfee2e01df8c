/*
 * Prints receipts in two ways: on a receipt printer reached through the phone app's container, and
 * on network printers served by a print tool. For the receipt printer, the tests read the printed
 * lines from `.paper` on the page. For the network printers, the test process runs a tool itself
 * and collects the tasks it receives. That tool listens on a port which is written to the phone's
 * storage, and it can be stopped and started to play a printer that does not answer. Both groups
 * also check that the user is told why nothing was printed.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'
import { createPrintTool, type PrintTask } from '../devserver/printTool'
import { cell, openBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import { expect, openPage, signIn, test, topPage } from './client'

/** Goods with a long name, and a carton of water. */
const WINE = '6900000025511'
const WATER_BOX = '69000000003881'

const openSetup = (page: Page) => openPage(page, { page: 'printSetup' })

/** Prints, and returns whether printing has started. */
const printReceipt = (page: Page, template = 'mobile_print_15004') =>
  page.evaluate((name) => window.lxapp!.posPrinter.templatePrint(name, {}), template)

/**
 * One text for each line of the receipt, from top to bottom.
 */
const paper = (page: Page) => page.locator('.paper > div').allTextContents()

/** Switches automatic printing on or off for the type of the open bill. */
async function toggle(page: Page, setting: string) {
  await press(page, '设置')
  // A click reverses the setting, whatever it was. The choice outlasts the bill, so a second call
  // for the same setting switches it off again.
  await page.getByRole('switch', { name: setting }).click()
  await page.getByRole('button', { name: '确定' }).click()
}

async function openSale(page: Page) {
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户', '福来黄记母婴用品生活馆')
  await scanGoods(page, WINE)
}

test.describe('on the receipt printer', () => {
  test.beforeEach(async ({ page }) => {
    // Has to be added before `signIn` loads the client, which looks for the container when it
    // starts.
    await page.addInitScript({ path: 'devserver/standins/container.js' })
    await signIn(page)
  })

  test('a printer is found and chosen, and then prints a receipt', async ({ page }) => {
    // No printer has been chosen yet, so printing does not start.
    expect(await printReceipt(page)).toBe(false)
    await expect(page.getByText('请先在打印设置中选择打印机！')).toBeVisible()

    await openSetup(page)
    const setup = topPage(page)
    await expect(setup.getByRole('status')).toHaveText('搜索蓝牙设备')
    await setup.getByRole('button', { name: '刷新' }).click()
    await expect(setup.getByRole('status')).toHaveText('搜索完成')
    await setup.getByText('蓝牙名称：收银台小票机').click()
    await expect(setup.getByRole('status')).toHaveText('连接成功！')

    await press(page, '返回')

    await openSale(page)
    await typeOnKeypad(page, '数量', '2')
    await typeOnKeypad(page, '单价', '352.8')
    await scanGoods(page, WATER_BOX)
    await typeOnKeypad(page, '单价', '21.5')
    // The goods come to 2 × 352.8 + 21.5 = 727.1. Less 7.1, this leaves the 720 on the receipt.
    await topPage(page).getByRole('textbox', { name: '优惠金额' }).fill('7.1')
    await cell(page, '收款账户').click()
    await topPage(page).getByRole('textbox', { name: '现金' }).fill('400')
    // Together with the 400 in cash, 600.5 is paid, so 720 - 600.5 = 119.5 is printed as still
    // open.
    await topPage(page).getByRole('textbox', { name: '微信' }).fill('200.5')
    await press(page, '确定')
    const number = await topPage(page).getByRole('textbox', { name: '单据编号' }).inputValue()
    // The text of the cell starts with its label of four characters, which is cut off. Number and
    // time differ from run to run, so they are read from the bill.
    const time = (await cell(page, '单据时间').textContent())!.slice(4)

    await press(page, '打印')
    await expect(page.locator('.paper')).toBeVisible()
    // Compares the whole receipt, so a missing, additional or misplaced line fails as well.
    expect(await paper(page)).toEqual([
      '福来百货商行',
      `销售单 ${number}`,
      `日期：${time}`,
      '客户：福来黄记母婴用品生活馆',
      '经手人：',
      '--------------------------------',
      '  数量      单价      金额',
      '1. 家家净浓香型白酒 52度 礼盒双瓶装(瓶) ',
      '  2         352.8     705.6',
      '2. 晨光里矿泉水 550ml(箱) ',
      '  1         21.5      21.5',
      '--------------------------------',
      '合计数量：3',
      '优惠金额：7.1',
      '单据金额：720',
      '已付金额：600.5',
      '未付金额：119.5',
      '客服电话：400-800-0000',
      '谢谢惠顾，欢迎再次光临！',
    ])
  })

  test('posted bills and drafts are printed automatically if the user has chosen so', async ({
    page,
    server,
  }) => {
    // Counts the prints by the requests for a receipt template. Other `getSystem` requests do not
    // name one and are left out.
    const countPrints = async () =>
      (await server.requests('getSystem')).filter((body) =>
        /mobile_print/.test(JSON.stringify(body)),
      ).length
    await openSale(page)
    await toggle(page, '单据记帐直接打印')
    await saveBill(page)
    // A message says why nothing is printed.
    await expect(page.getByText('请先在打印设置中选择打印机！')).toBeVisible()
    // Without a printer, the client stops before it asks for the template.
    expect(await countPrints()).toBe(0)

    await page.evaluate(() => window.lxapp!.posPrinter.bond('00:11'))
    await openSale(page)
    // Switched on for the first bill, so this switches it off again. Only drafts are printed from
    // here on.
    await toggle(page, '单据记帐直接打印')
    await toggle(page, '保存草稿直接打印')
    await saveBill(page)
    await openSale(page)
    await saveBill(page, '存为草稿')
    await expect(page.locator('.paper')).toBeVisible()
    // One print for two bills: the posted one is not printed any more, the draft is.
    expect(await countPrints()).toBe(1)
  })

  test('the user is told why a receipt was not printed', async ({ page, server }) => {
    await page.evaluate(() => window.lxapp!.posPrinter.bond('00:11'))
    await page.evaluate(() => (window.printerFault = '打印机缺纸！'))
    // True although the paper is out: the result only says that printing has started, and the
    // printer reports its fault afterwards.
    expect(await printReceipt(page)).toBe(true)
    await expect(page.getByText('打印机缺纸！')).toBeVisible()
    await page.getByRole('button', { name: '确认' }).click()

    expect(await printReceipt(page, 'mobile_print_1')).toBe(false)
    await expect(page.getByText('打印模版不存在，请在后台系统设置打印模版！')).toBeVisible()
    await page.getByRole('button', { name: '确认' }).click()

    // Fails the request for the template once, so the next attempt works again.
    await server.setFaults({ method: 'getSystem', error_code: -5, msg: '服务器繁忙！', times: 1 })
    expect(await printReceipt(page)).toBe(false)
    await expect(page.getByText('打印失败：服务器繁忙！')).toBeVisible()
    await page.getByRole('button', { name: '确认' }).click()

    const response = await server.holdResponse('getSystem')
    // Not awaited, because this print hangs on the held response. The second one has to meet it
    // halfway.
    const first = printReceipt(page)
    await response.waitForRequest()
    expect(await printReceipt(page)).toBe(false)
    await expect(page.getByText('打印中，请稍后！')).toBeVisible()
    await response.release()
    // The refused second print must not have disturbed the first.
    expect(await first).toBe(true)
  })
})

/** Starts a print tool, and signs in on a phone that knows its port. */
async function startTool(page: Page) {
  const tasks: PrintTask[] = []
  // Port 0 lets the system pick a free one. It is known only once the server listens, hence the
  // wait below.
  const tool = createPrintTool((task) => tasks.push(task)).listen(0, 'localhost')
  await once(tool, 'listening')
  const { port } = tool.address() as AddressInfo

  await signIn(page)
  // Comes after the sign-in, because the key in the storage contains an id that is read from
  // `lxapp`.
  await storeSetting(page, 'net_printer_port', port)
  return {
    tasks,
    // Listens on the same port as before, since that is the one stored on the phone.
    start: () => once(tool.listen(port, 'localhost'), 'listening'),
    stop() {
      tool.close()
      // `close` only refuses new connections. Ending the open ones as well keeps the client from
      // reaching the tool through a connection that is still alive.
      tool.closeAllConnections()
    },
  }
}

/** Stores a print setting of the company on this phone. */
const storeSetting = (page: Page, setting: string, value: unknown) =>
  page.evaluate(
    ([name, value]) => {
      const key = `kvsm${window.lxapp!.tenant_app_id}${name}`
      // The value is wrapped in an object, the form in which these tests hand settings to the
      // client.
      localStorage.setItem(key, JSON.stringify({ value }))
    },
    [setting, value] as const,
  )

test('a print tool that is switched off is reported, and the bill is saved anyway', async ({
  page,
}) => {
  const tool = await startTool(page)
  await storeSetting(page, 'print_mode', 1)
  tool.stop()
  await openSale(page)
  await toggle(page, '单据记帐直接打印')
  const unreachable = page.getByText('网络打印机没有应答，请检查打印设置！')
  await press(page, '打印')
  await expect(unreachable).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await saveBill(page)
  // The message appears a second time, now from the automatic print after saving.
  await expect(unreachable).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()

  await tool.start()
  await openSale(page)
  // Automatic printing is still on from the first bill, so it is not switched here.
  await saveBill(page)
  await expect
    .poll(() => tool.tasks)
    .toMatchObject([
      {
        groupid: 57,
        actionid: 15004,
        data: {
          save_over: true,
          表头数据: [{ 客户: '福来黄记母婴用品生活馆' }],
          明细数据_出库: [{ 数量: 1 }],
        },
      },
    ])
  tool.stop()
})

test('network printers can be added, tested, chosen and deleted', async ({ page }) => {
  const tool = await startTool(page)
  await openSetup(page)
  const setup = topPage(page)
  await setup.getByRole('tab', { name: '网络打印机' }).click()
  await setup.getByRole('button', { name: '新增' }).click()
  await expect(setup.getByLabel('打印机名称')).toHaveValue('网络打印机1')
  await setup.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('请输入打印机地址！')).toBeVisible()

  const address = setup.getByLabel('打印机地址')
  await address.fill('localhost')
  await setup.getByRole('button', { name: '测试' }).click()
  await expect(page.getByText('链接成功！')).toBeVisible()
  // A test print carries no bill, only an empty `data`. Choosing and saving the printer sends no
  // task.
  expect(tool.tasks).toEqual([{ type: 5, groupid: 57, actionid: 15004, data: {} }])
  await setup.getByRole('button', { name: '保存' }).click()
  await setup.getByRole('button', { name: '选择' }).click()
  // The button disappears once the printer is chosen.
  await expect(setup.getByRole('button', { name: '选择' })).toHaveCount(0)

  // The same printer is tested again with the tool switched off, to see the failed case.
  tool.stop()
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
