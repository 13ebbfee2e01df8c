import type { Page } from '@playwright/test'
import { pick, save, scan, type } from './billPage'
import { expect, goBack, settled, signIn, test, told, top } from './client'

const press = (page: Page, name: string) =>
  top(page).getByRole('button', { name, exact: true }).click()
const tiles = (page: Page) => top(page).locator('.action-list__tiles button')

async function start(page: Page) {
  await signIn(page)
  await expect(tiles(page)).toHaveCount(9)
}

test('the chosen tiles are kept, also for another phone', async ({ page, server }) => {
  await start(page)
  await press(page, '编辑常用应用')
  for (const name of ['快速开单', '付款单']) await top(page).getByRole('checkbox', { name }).click()
  const answer = await server.hold('setSystem')
  await press(page, '保存')
  // A change made while the choice is being saved is ignored.
  await top(page).getByRole('checkbox', { name: '收款单' }).click()
  await answer.release()
  await expect(tiles(page)).toHaveCount(9)
  await expect(tiles(page).first()).toHaveText('订货单')
  await expect(tiles(page).last()).toHaveText('付款单')

  await page.evaluate(() => localStorage.clear())
  await page.reload()
  await expect(tiles(page).last()).toHaveText('付款单')
  expect((await server.requests('setSystem'))[0].data).toMatchObject({ name: 'm_main_config' })
})

test('the latest choice of tiles stays when the response to an earlier one arrives later', async ({
  page,
  server,
}) => {
  await start(page)
  const choose = async (name: string) => {
    await press(page, '编辑常用应用')
    await top(page).getByRole('checkbox', { name }).click()
    await press(page, '保存')
  }
  const answer = await server.hold('setSystem')
  await choose('付款单')
  await answer.asked()
  await press(page, '返回')
  await choose('收款单')
  await expect(tiles(page).last()).toHaveText('收款单')
  await answer.release()
  await settled(page)
  await expect(tiles(page).last()).toHaveText('收款单')
})

test('when saving fails, the selection stays open and the tiles do not change', async ({
  page,
  server,
}) => {
  await start(page)
  await press(page, '编辑常用应用')
  await top(page).getByRole('checkbox', { name: '付款单' }).click()
  await server.order({ method: 'setSystem', error_code: -1, msg: '保存失败，请重试！' })
  await press(page, '保存')
  await expect(page.getByText('保存失败，请重试！')).toBeVisible()
  await expect(top(page).getByRole('checkbox', { name: '付款单' })).toBeChecked()
  await press(page, '返回')
  await expect(tiles(page)).toHaveCount(9)
})

test('reports on the first page can be chosen, and match the figures of the tabs', async ({
  page,
}) => {
  await start(page)
  await expect(top(page).locator('canvas')).toHaveCount(0)
  await press(page, '编辑')
  await top(page).getByRole('checkbox', { name: '库存状况报表' }).click()
  await top(page).getByRole('checkbox', { name: '销售报表' }).click()
  await press(page, '保存')
  const titles = top(page).locator('.section-title')
  await expect(titles).toContainText(['常用应用', '销售报表', '库存状况'])
  await expect(top(page).locator('canvas')).toHaveCount(1)

  const [held, sold] = [
    top(page).locator('.stock-report strong'),
    top(page).locator('.main-erp dd').first(),
  ]
  await expect(held).toHaveText(/[1-9]/)
  await expect(sold).toHaveText(/[1-9]/)
  const [stock, sales] = [await held.textContent(), await sold.textContent()]
  await page.getByRole('tab', { name: '库存' }).click()
  await expect(top(page).locator('.entry-panel__figures:visible b').last()).toHaveText(stock!)
  await page.getByRole('tab', { name: '销售' }).click()
  const amount = top(page).locator('.entry-panel__figures:visible b').last()
  await expect(amount).not.toHaveText('¥ 0')
  expect(parseFloat((await amount.textContent())!.slice(2))).toBe(parseFloat(sales!.slice(1)))
})

test('after saving a bill, the tab that it was opened from shows the new figures', async ({
  page,
}) => {
  await start(page)
  for (const [tab, bill, partner] of [
    ['首页', '销售单', '客户'],
    ['库存', '采购单', '供应商'],
    ['销售', '销售单', '客户'],
  ]) {
    await page.getByRole('tab', { name: tab }).click()
    const figure = top(page).locator('.figure:visible').locator('dd, b').last()
    await expect(figure).toHaveText(/[1-9]/)
    const before = await figure.textContent()
    await top(page)
      .getByRole('button', { name: new RegExp(`^${bill}`) })
      .click()
    await pick(page, partner)
    await scan(page, '6900000000097')
    await type(page, '数量', '9999')
    await save(page)
    await expect(figure).not.toHaveText(before!)
  }
})

test('a failed refresh is not reported as a success', async ({ page, context }) => {
  await start(page)
  const thumb = await context.newCDPSession(page)
  const pull = async () => {
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      thumb.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 180, y }] : [] })
    await touch('touchStart', 200)
    for (const y of [260, 320, 380, 440]) await touch('touchMove', y)
    await touch('touchEnd')
  }
  await told(page, '刷新成功', pull)
  await context.setOffline(true)
  await told(page, '网络连接失败，请检查网络后重试！', pull)
})

test('the first page can be used before its figures are loaded', async ({ page, server }) => {
  await start(page)
  await server.hold('getParams', { times: undefined })
  await page.reload()
  await expect(tiles(page)).toHaveCount(9)
  await press(page, '商品列表')
  await expect(top(page).locator('.ware-row')).toHaveCount(30)
})

test('each tab keeps its scroll position', async ({ page }) => {
  await start(page)
  const scroller = top(page).locator('.lx-form')
  await scroller.evaluate((form) => form.scrollTo(0, 60))
  await page.getByRole('tab', { name: '库存' }).click()
  await expect(top(page).getByRole('heading', { name: '库存管理' })).toBeVisible()
  await expect.poll(() => scroller.evaluate((form) => form.scrollTop)).toBe(0)
  await page.getByRole('tab', { name: '首页' }).click()
  await expect.poll(() => scroller.evaluate((form) => form.scrollTop)).toBe(60)
})

for (const isLeft of [false, true])
  test(`a receipt${isLeft ? ' whose page was left' : ''} is reported as saved even if the tab below cannot load again`, async ({
    page,
    server,
  }) => {
    await start(page)
    await page.getByRole('tab', { name: '销售' }).click()
    await top(page)
      .getByRole('button', { name: /^收款单/ })
      .click()
    await pick(page, '客户')
    await press(page, '增加')
    await top(page).locator('.basic-list__name').first().click()
    await type(page, '金额', '30')
    const booking = await server.hold('kvsaSaveBill')
    await press(page, '记账')
    await booking.asked()
    if (isLeft) await goBack(page)
    await server.order({ method: 'getPageData', lost: true })
    await told(page, '保存成功！', booking.release)
    const failed = top(page).getByRole('alert').filter({ hasText: '加载失败' })
    await expect(failed).toBeVisible()
    expect(await page.getByText('服务器繁忙').isVisible()).toBe(false)
    await server.order()
    await failed.getByRole('button', { name: '重试' }).click()
    await expect(failed).toBeHidden()
  })

test('after leaving a bill whose response was lost, the first page shows the new figures', async ({
  page,
  server,
}) => {
  await start(page)
  const figure = top(page).locator('.figure:visible').locator('dd, b').last()
  await expect(figure).toHaveText(/[1-9]/)
  const before = await figure.textContent()
  await press(page, '销售单')
  await pick(page, '客户')
  await scan(page, '6900000000097')
  await server.order({ method: 'kvsaSaveBill', times: 1, lost: true })
  await press(page, '记账')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await press(page, '返回')
  await expect(figure).not.toHaveText(before!)
})
