/*
 * Exercises the first page and the tabs beside it: the choice of tiles and reports, figures that
 * must be fresh after a bill, and behaviour while responses are late, lost or failing. The choice
 * is stored on the server by setSystem, so its tests hold or fail that request and then look at
 * the tiles. The figure tests read an amount, save a bill on top of the tab and expect another
 * amount on return. Nearly all tests start from `openHome`, with nine tiles.
 */
import type { Page } from '@playwright/test'
import { pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import {
  expect,
  expectMessage,
  goBack,
  openTab,
  signIn,
  test,
  topPage,
  waitUntilSettled,
} from './client'

const tiles = (page: Page) => topPage(page).locator('.action-list__tiles button')

async function openHome(page: Page) {
  await signIn(page)
  await expect(tiles(page)).toHaveCount(9)
}

test('the chosen tiles are kept, also for another phone', async ({ page, server }) => {
  await openHome(page)
  await press(page, '编辑常用应用')
  // The first name is among the nine tiles and gets removed, the second is not and gets added. The
  // number stays nine, and only the first and last tile show the change.
  for (const name of ['快速开单', '付款单'])
    await topPage(page).getByRole('checkbox', { name }).click()
  const response = await server.holdResponse('setSystem')
  await press(page, '保存')
  // A change made while the choice is being saved is ignored.
  await topPage(page).getByRole('checkbox', { name: '收款单' }).click()
  await response.release()
  await expect(tiles(page)).toHaveCount(9)
  await expect(tiles(page).first()).toHaveText('订货单')
  await expect(tiles(page).last()).toHaveText('付款单')

  // Without local data the reloaded page can know the choice only from the server, as on another
  // phone.
  await page.evaluate(() => localStorage.clear())
  await page.reload()
  await expect(tiles(page).last()).toHaveText('付款单')
  expect((await server.requests('setSystem'))[0].data).toMatchObject({ name: 'm_main_config' })
})

test('the latest choice of tiles stays when the response to an earlier one arrives later', async ({
  page,
  server,
}) => {
  await openHome(page)
  const choose = async (name: string) => {
    await press(page, '编辑常用应用')
    await topPage(page).getByRole('checkbox', { name }).click()
    await press(page, '保存')
  }
  const response = await server.holdResponse('setSystem')
  await choose('付款单')
  // The first choice has to be the one that is held. Only then may the page be left and the second
  // choice be saved.
  await response.waitForRequest()
  await press(page, '返回')
  await choose('收款单')
  await expect(tiles(page).last()).toHaveText('收款单')
  await response.release()
  // Gives the late response time to take effect. Checking right after the release could pass
  // before it has been handled.
  await waitUntilSettled(page)
  await expect(tiles(page).last()).toHaveText('收款单')
})

test('when saving fails, the selection stays open and the tiles do not change', async ({
  page,
  server,
}) => {
  await openHome(page)
  await press(page, '编辑常用应用')
  await topPage(page).getByRole('checkbox', { name: '付款单' }).click()
  await server.setFaults({ method: 'setSystem', error_code: -1, msg: '保存失败，请重试！' })
  await press(page, '保存')
  await expect(page.getByText('保存失败，请重试！')).toBeVisible()
  await expect(topPage(page).getByRole('checkbox', { name: '付款单' })).toBeChecked()
  await press(page, '返回')
  // 付款单 would have been the tenth tile, so nine means that the refused choice was not taken over.
  await expect(tiles(page)).toHaveCount(9)
})

test('reports on the first page can be chosen, and match the figures of the tabs', async ({
  page,
}) => {
  await openHome(page)
  await expect(topPage(page).locator('canvas')).toHaveCount(0)
  await press(page, '编辑')
  // Chosen in the opposite order to the titles expected below: the order of the reports does not
  // follow the order of the taps.
  await topPage(page).getByRole('checkbox', { name: '库存状况报表' }).click()
  await topPage(page).getByRole('checkbox', { name: '销售报表' }).click()
  await press(page, '保存')
  const titles = topPage(page).locator('.section-title')
  await expect(titles).toContainText(['常用应用', '销售报表', '库存状况'])
  await expect(topPage(page).locator('canvas')).toHaveCount(1)

  const [stockFigure, salesFigure] = [
    topPage(page).locator('.stock-report strong'),
    topPage(page).locator('.main-erp dd').first(),
  ]
  // A digit other than zero shows that the figure has loaded. Both texts are read only once, right
  // after these two checks.
  await expect(stockFigure).toHaveText(/[1-9]/)
  await expect(salesFigure).toHaveText(/[1-9]/)
  const [stock, sales] = [await stockFigure.textContent(), await salesFigure.textContent()]
  await openTab(page, '库存')
  await expect(topPage(page).locator('.entry-panel__figures:visible b').last()).toHaveText(stock!)
  await openTab(page, '销售')
  const amount = topPage(page).locator('.entry-panel__figures:visible b').last()
  await expect(amount).not.toHaveText('¥ 0')
  // The tab writes `¥ 12.5` and the first page `¥12.50`, for example. Cutting two characters from
  // one and one from the other leaves numbers that can be compared.
  expect(parseFloat((await amount.textContent())!.slice(2))).toBe(parseFloat(sales!.slice(1)))
})

test('after saving a bill, the tab that it was opened from shows the new figures', async ({
  page,
}) => {
  await openHome(page)
  for (const [tab, bill, partner] of [
    ['首页', '销售单', '客户'],
    ['库存', '采购单', '供应商'],
    ['销售', '销售单', '客户'],
  ]) {
    await openTab(page, tab)
    // Inactive tabs can stay in the document, so only a visible figure counts. Its amount is in a
    // `dd` on some tabs and in a `b` on others.
    const figure = topPage(page).locator('.figure:visible').locator('dd, b').last()
    await expect(figure).toHaveText(/[1-9]/)
    const before = await figure.textContent()
    await topPage(page)
      .getByRole('button', { name: new RegExp(`^${bill}`) })
      .click()
    await pickRecord(page, partner)
    await scanGoods(page, '6900000000097')
    // Such a large quantity also shows in a figure that is abbreviated with 万.
    await typeOnKeypad(page, '数量', '9999')
    await saveBill(page)
    await expect(figure).not.toHaveText(before!)
  }
})

test('a failed refresh is not reported as a success', async ({ page, context }) => {
  await openHome(page)
  // Real touch events are sent through the browser's own protocol, which works in Chromium only.
  const devtools = await context.newCDPSession(page)
  const pullToRefresh = async () => {
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 180, y }] : [] })
    await touch('touchStart', 200)
    // Moves in steps from 200 down to 440, as a finger would. A single jump might not be taken for
    // a pull.
    for (const y of [260, 320, 380, 440]) await touch('touchMove', y)
    await touch('touchEnd')
  }
  await expectMessage(page, '刷新成功', pullToRefresh)
  await context.setOffline(true)
  await expectMessage(page, '网络连接失败，请检查网络后重试！', pullToRefresh)
})

test('the first page can be used before its figures are loaded', async ({ page, server }) => {
  await openHome(page)
  // `times: undefined` holds each such response, not just one, so the figures cannot arrive during
  // this test.
  await server.holdResponse('getParams', { times: undefined })
  await page.reload()
  await expect(tiles(page)).toHaveCount(9)
  await press(page, '商品列表')
  await expect(topPage(page).locator('.ware-row')).toHaveCount(30)
})

test('each tab keeps its scroll position', async ({ page }) => {
  await openHome(page)
  const scroller = topPage(page).locator('.lx-form')
  await scroller.evaluate((form) => form.scrollTo(0, 60))
  await openTab(page, '库存')
  await expect(topPage(page).getByRole('heading', { name: '库存管理' })).toBeVisible()
  // Asked repeatedly, because the position may be set a moment after the tab is shown. The new tab
  // has to start at the top and must not take over the 60.
  await expect.poll(() => scroller.evaluate((form) => form.scrollTop)).toBe(0)
  await openTab(page, '首页')
  await expect.poll(() => scroller.evaluate((form) => form.scrollTop)).toBe(60)
})

for (const isLeft of [false, true])
  test(`a receipt${isLeft ? ' whose page was left' : ''} is reported as saved even if the tab below cannot load again`, async ({
    page,
    server,
  }) => {
    await openHome(page)
    await openTab(page, '销售')
    await topPage(page)
      .getByRole('button', { name: /^收款单/ })
      .click()
    await pickRecord(page, '客户')
    await press(page, '增加')
    await topPage(page).locator('.basic-list__name').first().click()
    await typeOnKeypad(page, '金额', '30')
    // Held so that both variants can act while the receipt is being saved: one leaves the page,
    // the other stays.
    const response = await server.holdResponse('kvsaSaveBill')
    await press(page, '记账')
    await response.waitForRequest()
    if (isLeft) await goBack(page)
    // Set only now, when the save request has already arrived. From here on the tab below cannot
    // load its figures, while the receipt itself is saved normally.
    await server.setFaults({ method: 'getPageData', lost: true })
    await expectMessage(page, '保存成功！', response.release)
    const failure = topPage(page).getByRole('alert').filter({ hasText: '加载失败' })
    await expect(failure).toBeVisible()
    // The failed load may appear only in the tab itself. As a message it would look as if saving
    // had failed.
    expect(await page.getByText('服务器繁忙').isVisible()).toBe(false)
    await server.setFaults()
    await failure.getByRole('button', { name: '重试' }).click()
    await expect(failure).toBeHidden()
  })

test('after leaving a bill whose response was lost, the first page shows the new figures', async ({
  page,
  server,
}) => {
  await openHome(page)
  const figure = topPage(page).locator('.figure:visible').locator('dd, b').last()
  await expect(figure).toHaveText(/[1-9]/)
  const before = await figure.textContent()
  await press(page, '销售单')
  await pickRecord(page, '客户')
  await scanGoods(page, '6900000000097')
  // The client sees a failure, yet the bill has been saved, as the changed figure at the end
  // shows. Leaving the bill must therefore load the figures again even without a reported success.
  await server.setFaults({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '返回')
  await expect(figure).not.toHaveText(before!)
})
