/*
 * Checks how customers browse goods and fill the cart, both before and after signing in. Most
 * tests open the shop without an account and find goods by name, as half cards on the first page
 * or as rows in the goods tab and the search. Quantities are changed with buttons, a keypad or a
 * sheet, and are compared with the count on the goods and on the cart button. Some tests hold back
 * lazily loaded code or a server response, to fix an order of events that would otherwise depend
 * on speed.
 */
import type { Page } from '@playwright/test'
import { press } from './billPage'
import {
  expect,
  goBack,
  holdLazyCode,
  openLogin,
  openPage,
  openTab,
  search,
  submitLogin,
  test,
  topPage,
} from './client'
import { CUSTOMER, SHOP_URL } from './customer'

const BOXED = '晨光里矿泉水 1.5L'
/** Comes in two colours and two sizes. */
const TEA = 'SP0020'

const card = (page: Page, name: string) => topPage(page).locator('.half-card', { hasText: name })
const row = (page: Page, name: string) => topPage(page).locator('.goods-card', { hasText: name })
const cartButton = (page: Page) => topPage(page).getByRole('button', { name: '购物车' }).first()

/**
 * Opens the keypad from the quantity of a half card, so it works on the first page only. Each
 * character of `keys` is one tap, including the decimal point, and each needs a key with that
 * data-key.
 */
async function typeQuantity(page: Page, name: string, keys: string) {
  await card(page, name).getByRole('button', { name: '数量' }).click()
  for (const key of keys) await page.locator(`[data-key="${key}"]:visible`).click()
  await page.getByRole('button', { name: '完成' }).click()
}

test('goods are added to the cart one by one, or by typing a quantity', async ({ page }) => {
  await page.goto(SHOP_URL)
  const ware = card(page, BOXED)
  const quantity = ware.getByRole('button', { name: '数量' })
  await expect(quantity).toHaveText('0')
  // Tapping minus at 0 must neither go below zero nor put the goods into the cart.
  await ware.getByRole('button', { name: '减少' }).click()
  await expect(cartButton(page)).toHaveText('')
  for (const taps of [1, 2]) {
    await ware.getByRole('button', { name: '增加' }).click()
    await expect(quantity).toHaveText(String(taps))
  }
  await expect(ware.locator('.lx-ware__count')).toHaveText('2.00')
  // The cart button counts different goods, not pieces: two bottles of the same water give 2.00 on
  // the goods but 1 here.
  await expect(cartButton(page)).toHaveText('1')

  // Quantities keep two decimals, so the third digit of 1.234 is dropped.
  await typeQuantity(page, BOXED, '1.234')
  await expect(quantity).toHaveText('1.23')
  // Nobody is signed in, yet the cart has to survive a reload.
  await page.reload()
  await expect(quantity).toHaveText('1.23')
  // Typing 0 takes the goods out of the cart altogether, which empties the count and the button.
  await typeQuantity(page, BOXED, '0')
  await expect(ware.locator('.lx-ware__count')).toBeHidden()
  await expect(cartButton(page)).toHaveText('')
})

test('units and SKUs are chosen in a sheet, where customers cannot change the price', async ({
  page,
}) => {
  await page.goto(SHOP_URL)
  await openTab(page, '商品')
  // An empty result shows a picture instead of rows. Clearing the search must bring the goods back
  // before the next search begins.
  await search(page, '没有这种商品')
  await expect(topPage(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
  await press(page, '清空')
  await expect(topPage(page).locator('.goods-card').first()).toBeVisible()
  await search(page, TEA)
  await expect(topPage(page).locator('.goods-card')).toHaveCount(1)
  await row(page, TEA).getByRole('button', { name: '购买' }).click()
  const sheet = topPage(page).locator('.ware-select')
  await sheet.getByRole('radio', { name: '箱' }).click()
  // One box of each size is added without touching the colour, so both lines get the preselected
  // 红, as the page of the goods shows at the end.
  for (const size of ['大', '小']) {
    const line = sheet.locator('.ware-select__row', { hasText: size })
    await line.getByRole('button', { name: '增加' }).click()
  }
  await press(page, '下一项')
  await expect(sheet.getByRole('button', { name: '价格' })).toHaveCount(0)
  await press(page, '确认')
  await expect(row(page, TEA).locator('.lx-ware__count')).toHaveText('2.00')
  // Each SKU counts separately on the cart button. Two sizes of one tea give 2, whereas two pieces
  // of the same water gave 1 above.
  await expect(cartButton(page)).toHaveText('2')

  // The page of the goods also shows what is in the cart.
  await row(page, TEA).locator('.lx-ware__name').click()
  await expect(topPage(page).locator('.ware-view__picked')).toContainText('红,大')
  await expect(topPage(page).locator('.ware-view__picked')).toContainText('红,小')
})

test('after signing in, customers see their own prices and keep their cart', async ({ page }) => {
  await page.goto(SHOP_URL)
  const ware = card(page, BOXED)
  await expect(ware.locator('.half-card__price')).toHaveText('¥4.00')
  await ware.getByRole('button', { name: '增加' }).click()
  await openLogin(page, SHOP_URL)
  await submitLogin(page, CUSTOMER)
  // The customer's own price comes first, followed by the ordinary one. The pattern allows for any
  // white space between the two elements, or none.
  await expect(ware.locator('.half-card__price')).toHaveText(/^¥3\.60\s*¥4\.00$/)
  await expect(ware.getByRole('button', { name: '数量' })).toHaveText('1')

  await openTab(page, '商品')
  await expect(row(page, BOXED).locator('.goods-card__prices')).toHaveText(/^¥3\.60\s*¥4\.00$/)
})

test("search results show a customer's own prices after signing in", async ({ page }) => {
  await page.goto(SHOP_URL)
  await expect(card(page, BOXED)).toBeVisible()
  await openPage(page, { page: 'search' })
  await search(page, BOXED)
  await expect(row(page, BOXED).locator('.goods-card__prices')).toHaveText('¥4.00')
  // The sign-in page is opened on top of the search, so the results found without an account are
  // still there afterwards and have to be updated. `void` discards the return value, so that
  // evaluate neither waits for it nor tries to pass it back.
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
  await submitLogin(page, CUSTOMER)
  await expect(row(page, BOXED).locator('.goods-card__prices')).toHaveText(/^¥3\.60\s*¥4\.00$/)
  await expect(topPage(page).locator('.goods-card')).toHaveCount(1)
})

test('the first page applies company settings that have changed since it was opened', async ({
  page,
}) => {
  await page.goto(SHOP_URL)
  await expect(card(page, BOXED)).not.toContainText('起订量')
  // Changes the settings object in place while the first page is already open, without reloading
  // anything. Going to another tab and back has to be enough for the new setting to show.
  await page.evaluate(() => void Object.assign(window.lxapp!.system!, { display_type: 1 }))
  await openTab(page, '商品')
  await openTab(page, '首页')
  await expect(card(page, BOXED)).toContainText('起订量')
})

test('goods are shown even if their code is loaded after the user check', async ({
  page,
  server,
}) => {
  // Both holds must be in place before the page loads, or the code or the response could get
  // through first.
  const releaseCode = await holdLazyCode(page)
  const userCheck = await server.holdResponse('checkUser')
  await page.goto(SHOP_URL)
  await openTab(page, '商品')
  // This order is the point of the test: the user check finishes while the code of the goods tab
  // is still held back.
  await userCheck.release()
  releaseCode()
  await expect(row(page, BOXED)).toBeVisible()
})

test('a keypad that loads slowly does not open after a change of tabs', async ({ page }) => {
  const releaseCode = await holdLazyCode(page)
  await page.goto(SHOP_URL)
  await card(page, BOXED).getByRole('button', { name: '数量' }).click()
  // The message proves that the keypad has been asked for and is waiting for its code when the tab
  // changes.
  await expect(page.getByText('通讯中，请稍后...')).toBeVisible()
  await openTab(page, '商品')
  releaseCode()
  // A check for something hidden passes at once if it has not appeared yet. Waiting for the goods
  // first gives the released code time to load and a wrongly opened keypad time to show.
  await expect(row(page, BOXED)).toBeVisible()
  await expect(page.getByText('购买数量')).toBeHidden()
})

test('a step back closes the sheet over the goods, and leaves the shop if there is none', async ({
  page,
}) => {
  await page.goto(SHOP_URL)
  await openTab(page, '商品')
  const sheet = topPage(page).locator('.ware-select')
  // The browser's step back and the close button must do the same: close the sheet and leave the
  // goods in view. The second round also shows that the sheet can be opened again after a step
  // back.
  for (const close of [() => goBack(page), () => press(page, '关闭')]) {
    await row(page, BOXED).getByRole('button', { name: '购买' }).click()
    await expect(sheet).toBeVisible()
    await close()
    await expect(sheet).toBeHidden()
    await expect(row(page, BOXED)).toBeVisible()
  }
  // With no sheet open, one step leads to the blank page the browser started with, so changing
  // tabs must not have added a step of its own.
  await goBack(page)
  await expect(page).toHaveURL('about:blank')
})
