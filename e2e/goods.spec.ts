/*
 * Follows goods from the picker into the rows of a sale. The picker collects quantities by goods,
 * unit and SKU, and 确认 turns them into rows after asking the server for the goods again. The tests
 * therefore check the selection count first and the rows afterwards. Other tests cover the keypad,
 * paging, picking a unit or batch, and barcodes that lead to the picker instead of adding a row
 * directly.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, press } from './billPage'
import {
  barcodeOf,
  expect,
  goBack,
  scrollToEnd,
  search,
  signIn,
  skipListPauses,
  test,
  topPage,
  waitUntilSettled,
} from './client'

const WATER = '山泉矿泉水 550ml'
/** Sold in cartons of 12, and kept in batches. */
const BIG_WATER = '山泉矿泉水 1.5L'
/** Comes in two colours and two sizes. */
const TEA = 'SP0020'

/**
 * The name is matched as a part of the card's text, so it has to be specific enough to fit one
 * card.
 */
const wareCard = (page: Page, name: string) =>
  topPage(page).locator('.pick-ware', { hasText: name })
const add = (page: Page, name: string) =>
  wareCard(page, name).getByRole('button', { name: '增加' }).click()
/** The carton of the goods with two colours and two sizes. */
const TEA_CARTON = `${barcodeOf(20)}1`
const selectedCount = (page: Page) => topPage(page).locator('.ware-class__picked')
const lines = (page: Page) => topPage(page).locator('.goods-line')

async function openPicker(page: Page) {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await press(page, '添加商品')
  // The list must be loaded before a test taps a card or measures its parts.
  await expect(wareCard(page, WATER)).toBeVisible()
}

/** A key of the keypad. A keypad that has just closed can still be in the document, but is not visible. */
const keypadKey = (page: Page, key: string) => page.locator(`[data-key="${key}"]:visible`)

async function typeQuantity(page: Page, keys: string) {
  await press(page, '数量')
  // Each digit is a separate tap, so `105` presses 1, 0 and 5 in turn and depends on the keypad
  // keeping the earlier ones.
  for (const key of keys) await keypadKey(page, key).click()
  await page.getByRole('button', { name: '完成' }).click()
}

test('digits typed while the keypad is still opening are not lost', async ({ page }) => {
  await openPicker(page)
  await wareCard(page, WATER).locator('.lx-ware__name').click()
  await typeQuantity(page, '7')
  await press(page, '数量')
  const field = page.getByRole('textbox', { name: '数量' })
  // Focus shows that the keypad has finished opening. Only then is the position of its key the
  // final one, to be used for the tap below.
  await expect(field).toBeFocused()
  const key = (await keypadKey(page, '1').boundingBox())!
  await page.getByRole('button', { name: '取消' }).click()
  await expect(field).toBeHidden()

  await press(page, '数量')
  // Clicks at the measured point at once. A click on the locator would first wait until the key
  // stands still, and the opening phase would never be tested.
  await page.mouse.click(key.x + key.width / 2, key.y + key.height / 2)
  await expect(field).toBeFocused()
  await keypadKey(page, '3').click()
  // The stored quantity is 7. The early 1 has to replace it and the 3 has to follow, which gives
  // 13 rather than 3 or 73.
  await expect(field).toHaveValue('13')
  await page.getByRole('button', { name: '取消' }).click()

  await press(page, '数量')
  // The same for a real keyboard: the typing starts without waiting for the field's focus.
  await page.keyboard.type('12')
  await expect(field).toHaveValue('12')
})

test('a quantity that begins with the digit it replaces is typed completely', async ({ page }) => {
  await openPicker(page)
  await wareCard(page, WATER).locator('.lx-ware__name').click()
  await typeQuantity(page, '1')
  // The first key gives 1, the value that is already there. It must still count as typed, so that
  // 0 and 5 are added to it and do not replace it.
  await typeQuantity(page, '105')
  await expect(topPage(page).getByRole('button', { name: '数量' })).toHaveText('105')
})

test('single pieces, cartons and SKUs selected together become rows of the sale', async ({
  page,
}) => {
  await openPicker(page)
  await add(page, WATER)
  await add(page, WATER)
  await add(page, '山泉矿泉水 5L')
  // Back to zero, so this item is no longer selected and appears neither in the count nor in the
  // rows.
  await wareCard(page, '山泉矿泉水 5L').getByRole('button', { name: '减少' }).click()

  await wareCard(page, BIG_WATER).locator('.lx-ware__name').click()
  await topPage(page).getByRole('radio', { name: '箱' }).click()
  await typeQuantity(page, '2')
  await press(page, '确定')
  // Adds to the unit already chosen: two cartons become three, not two cartons and a bottle.
  await add(page, BIG_WATER)
  await wareCard(page, BIG_WATER).locator('.lx-ware__name').click()
  await topPage(page).getByRole('radio', { name: '瓶' }).click()
  // Leaving without 确定 drops the change to bottles, and the three cartons stay.
  await goBack(page)
  await expect(page.getByText('修改后未选中，没有更新！')).toBeVisible()
  // Pieces are counted in the unit they were selected in: 2 bottles and 3 cartons make 5.
  await expect(selectedCount(page)).toHaveText('已选2种5个')

  await search(page, TEA)
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
  await add(page, TEA)
  // A colour without a size does not make a SKU, so confirming selects nothing.
  await press(page, '红')
  await press(page, '确定')
  await expect(page.getByText('未选中商品，没有加入！')).toBeVisible()
  await add(page, TEA)
  await topPage(page).getByRole('checkbox', { name: '多选' }).click()
  // With multiple choice, two colours and one size give two SKUs, 红,大 and 蓝,大. The tap on 增加 below
  // then raises the first of them to 2.
  for (const value of ['红', '蓝', '大']) await press(page, value)
  await press(page, '选中')
  await topPage(page).getByRole('button', { name: '增加' }).first().click()
  await press(page, '确定')
  await expect(topPage(page).locator('.ware-view__picked')).toContainText('蓝,大')
  await press(page, '确定')
  await add(page, TEA)
  await topPage(page).getByRole('radio', { name: '箱' }).click()
  await press(page, '确定')
  await expect(page.getByText('修改后未选中，没有更新！')).toBeVisible()
  // 2 bottles, 3 cartons and 2 + 1 pieces of the SKUs make 8. The two SKUs count as one kind here,
  // but become separate rows of the bill.
  await expect(selectedCount(page)).toHaveText('已选3种8个')

  await press(page, '确认')
  await expect(lines(page)).toHaveCount(4)
  const expectedRows = [
    [WATER, '2瓶', '4.00'],
    [BIG_WATER, '3箱', '144.00'],
    ['红,大', '2瓶', '14.00'],
    ['蓝,大', '1瓶', '7.00'],
  ]
  for (const [index, [name, quantity, sumto]] of expectedRows.entries()) {
    const line = lines(page).nth(index)
    await expect(line).toContainText(name)
    await expect(line.getByRole('button', { name: '数量' })).toHaveText(quantity)
    await expect(line.getByRole('button', { name: '金额' })).toContainText(sumto)
  }
})

test('a long list of goods is loaded while scrolling, and keeps the selected quantities', async ({
  page,
}) => {
  await skipListPauses(page)
  await openPicker(page)
  await add(page, WATER)
  const rows = topPage(page).locator('.pick-ware')
  await waitUntilSettled(page)
  // The exact count is safe only before scrolling, once the list has settled after its first page.
  await expect(rows).toHaveCount(30)
  for (const count of [60, 90]) {
    await scrollToEnd(topPage(page).locator('.lx-list-scroll'))
    // On a busy machine the next page may already be there as well.
    await expect(rows.nth(count - 1)).toBeAttached()
  }
  await rows.last().getByRole('button', { name: '增加' }).click()
  // One of the two was selected before the list grew, the other is in the last row loaded. Both
  // must be counted.
  await expect(selectedCount(page)).toHaveText('已选2种2个')
})

test('selected goods are kept when the server fails, except for those that no longer exist', async ({
  page,
  server,
}) => {
  await openPicker(page)
  for (const name of [WATER, BIG_WATER, '山泉矿泉水 5L']) await add(page, name)
  // An error says nothing about the goods, so the whole selection has to survive it.
  await server.setFaults({ method: 'searchBasic', error_code: -5, msg: '服务器忙！', times: 4 })
  await press(page, '确认')
  await expect(page.getByText('服务器忙！')).toBeVisible()
  await expect(selectedCount(page)).toHaveText('已选3种3个')

  // A successful answer without a result means that the goods no longer exist. The first one is
  // named and removed, which leaves two of three, and the user has to confirm the rest again.
  const emptyResponse = JSON.stringify({ error_code: 0, msg: '', result: {} })
  await server.setFaults({ method: 'searchBasic', body: emptyResponse, times: 4 })
  await press(page, '确认')
  await expect(page.getByText(`商品“${WATER}”已不存在，请确认其余商品！`)).toBeVisible()
  await expect(selectedCount(page)).toHaveText('已选2种2个')
  await press(page, '确认')
  await expect(lines(page)).toHaveCount(2)
})

test('unit and batch of a row are picked from lists, and stay as they are if nothing is picked', async ({
  page,
}) => {
  await openPicker(page)
  await add(page, BIG_WATER)
  await press(page, '确认')
  await press(page, '详情')
  await cell(page, '单位选择').click()
  await topPage(page).getByRole('button', { name: /12 箱/ }).click()
  await expect(cell(page, '单位选择')).toContainText('箱')
  await cell(page, '单位选择').click()
  await expect(topPage(page).getByRole('heading')).toHaveText('商品单位选择')
  // Returning without a choice must not reset the carton that was picked before.
  await press(page, '返回')
  await expect(cell(page, '单位选择')).toContainText('箱')

  await cell(page, '批号').click()
  const batch = topPage(page).locator('.select-ware-batch').first()
  const day = '\\d{4}-\\d\\d-\\d\\d'
  await expect(batch).toHaveText(
    new RegExp(`^\\S+\\s*生产日期 ${day}\\s*过期日期 ${day}\\s*供应商 \\S+?\\s*价格 [\\d.]+$`),
  )
  // The number is read before the tap, because the list closes with it. The cell is then compared
  // with the same batch.
  const number = (await batch.locator('b').textContent())!
  await batch.click()
  await expect(cell(page, '批号')).toContainText(number)
})

test('scanning an unknown barcode, or one of goods with SKUs, opens the goods with a search for it', async ({
  page,
}) => {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await topPage(page).getByRole('textbox', { name: '扫码枪输入' }).fill('4006381333931')
  await topPage(page).getByRole('textbox', { name: '扫码枪输入' }).press('Enter')
  await expect(topPage(page).getByRole('searchbox')).toHaveValue('4006381333931')
  await expect(topPage(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
  // Clearing the search brings back the whole list, so the picker stays usable after a barcode
  // that matches nothing.
  await press(page, '清空')
  await expect(wareCard(page, WATER)).toBeVisible()
  await search(page, BIG_WATER)
  await add(page, BIG_WATER)
  await press(page, '确认')
  await expect(lines(page)).toHaveCount(1)

  // A locator is looked up anew at each use, so this one still works after the picker has been
  // opened and closed in between.
  const scanner = topPage(page).getByRole('textbox', { name: '扫码枪输入' })
  await scanner.fill('6900000001940')
  await scanner.press('Enter')
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
  await add(page, TEA)
  for (const step of ['蓝', '小', '选中', '确定']) await press(page, step)
  await press(page, '确认')
  await expect(lines(page).last()).toContainText('蓝,小')

  await scanner.fill(TEA_CARTON)
  await scanner.press('Enter')
  await add(page, TEA)
  for (const step of ['红', '小', '选中', '确定']) await press(page, step)
  await press(page, '确认')
  await expect(lines(page).last()).toContainText('红,小')
  // The scanned code belongs to a carton, so the row gets the unit 箱 although only the colour and
  // the size were chosen.
  await expect(lines(page).last().getByRole('button', { name: '数量' })).toHaveText('1箱')
})
