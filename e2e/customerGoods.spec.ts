import type { Page } from '@playwright/test'
import { press } from './billPage'
import { enter, expect, goBack, holdFurther, open, openLogin, search, test, top } from './client'
import { CUSTOMER, SHOP } from './customer'

const BOXED = '晨光里矿泉水 1.5L'
/** Comes in two colours and two sizes. */
const TEA = 'SP0020'

const card = (page: Page, name: string) => top(page).locator('.half-card', { hasText: name })
const row = (page: Page, name: string) => top(page).locator('.goods-card', { hasText: name })
const inCart = (page: Page) => top(page).getByRole('button', { name: '购物车' }).first()

async function typeQuantity(page: Page, name: string, keys: string) {
  await card(page, name).getByRole('button', { name: '数量' }).click()
  for (const key of keys) await page.locator(`[data-key="${key}"]`).click()
  await page.getByRole('button', { name: '完成' }).click()
}

test('goods are added to the cart one by one, or by typing a quantity', async ({ page }) => {
  await page.goto(SHOP)
  const ware = card(page, BOXED)
  const quantity = ware.getByRole('button', { name: '数量' })
  await expect(quantity).toHaveText('0')
  await ware.getByRole('button', { name: '减少' }).click()
  await expect(inCart(page)).toHaveText('')
  for (const times of [1, 2]) {
    await ware.getByRole('button', { name: '增加' }).click()
    await expect(quantity).toHaveText(String(times))
  }
  await expect(ware.locator('.lx-ware__count')).toHaveText('2.00')
  await expect(inCart(page)).toHaveText('1')

  await typeQuantity(page, BOXED, '1.234')
  await expect(quantity).toHaveText('1.23')
  await page.reload()
  await expect(quantity).toHaveText('1.23')
  await typeQuantity(page, BOXED, '0')
  await expect(ware.locator('.lx-ware__count')).toBeHidden()
  await expect(inCart(page)).toHaveText('')
})

test('units and SKUs are chosen in a sheet, where customers cannot change the price', async ({
  page,
}) => {
  await page.goto(SHOP)
  await page.getByRole('tab', { name: '商品' }).click()
  await search(page, '没有这种商品')
  await expect(top(page).getByRole('img', { name: '暂无数据' })).toBeVisible()
  await press(page, '清空')
  await expect(top(page).locator('.goods-card').first()).toBeVisible()
  await search(page, TEA)
  await expect(top(page).locator('.goods-card')).toHaveCount(1)
  await row(page, TEA).getByRole('button', { name: '购买' }).click()
  const sheet = top(page).locator('.ware-select')
  await sheet.getByRole('radio', { name: '箱' }).click()
  for (const size of ['大', '小']) {
    const line = sheet.locator('.ware-select__row', { hasText: size })
    await line.getByRole('button', { name: '增加' }).click()
  }
  await press(page, '下一项')
  await expect(sheet.getByRole('button', { name: '价格' })).toHaveCount(0)
  await press(page, '确认')
  await expect(row(page, TEA).locator('.lx-ware__count')).toHaveText('2.00')
  await expect(inCart(page)).toHaveText('2')

  // The page of the goods also shows what is in the cart.
  await row(page, TEA).locator('.lx-ware__name').click()
  await expect(top(page).locator('.ware-view__picked')).toContainText('红,大')
  await expect(top(page).locator('.ware-view__picked')).toContainText('红,小')
})

test('after signing in, customers see their own prices and keep their cart', async ({ page }) => {
  await page.goto(SHOP)
  const ware = card(page, BOXED)
  await expect(ware.locator('.half-card__price')).toHaveText('¥4.00')
  await ware.getByRole('button', { name: '增加' }).click()
  await openLogin(page, SHOP)
  await enter(page, CUSTOMER)
  await expect(ware.locator('.half-card__price')).toHaveText(/^¥3\.60\s*¥4\.00$/)
  await expect(ware.getByRole('button', { name: '数量' })).toHaveText('1')

  await page.getByRole('tab', { name: '商品' }).click()
  await expect(row(page, BOXED).locator('.goods-card__prices')).toHaveText(/^¥3\.60\s*¥4\.00$/)
})

test("search results show a customer's own prices after signing in", async ({ page }) => {
  await page.goto(SHOP)
  await expect(card(page, BOXED)).toBeVisible()
  await open(page, { page: 'search' })
  await search(page, BOXED)
  await expect(row(page, BOXED).locator('.goods-card__prices')).toHaveText('¥4.00')
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
  await enter(page, CUSTOMER)
  await expect(row(page, BOXED).locator('.goods-card__prices')).toHaveText(/^¥3\.60\s*¥4\.00$/)
  await expect(top(page).locator('.goods-card')).toHaveCount(1)
})

test('the first page applies company settings that have changed since it was opened', async ({
  page,
}) => {
  await page.goto(SHOP)
  await expect(card(page, BOXED)).not.toContainText('起订量')
  await page.evaluate(() => void Object.assign(window.lxapp!.system!, { display_type: 1 }))
  await page.getByRole('tab', { name: '商品' }).click()
  await page.getByRole('tab', { name: '首页' }).click()
  await expect(card(page, BOXED)).toContainText('起订量')
})

test('goods are shown even if their code is loaded after the user check', async ({
  page,
  server,
}) => {
  const arrive = await holdFurther(page)
  const check = await server.hold('checkUser')
  await page.goto(SHOP)
  await page.getByRole('tab', { name: '商品' }).click()
  await check.release()
  arrive()
  await expect(row(page, BOXED)).toBeVisible()
})

test('a keypad that loads slowly does not open after a change of tabs', async ({ page }) => {
  const arrive = await holdFurther(page)
  await page.goto(SHOP)
  await card(page, BOXED).getByRole('button', { name: '数量' }).click()
  await expect(page.getByText('通讯中，请稍后...')).toBeVisible()
  await page.getByRole('tab', { name: '商品' }).click()
  arrive()
  await expect(row(page, BOXED)).toBeVisible()
  await expect(page.getByText('购买数量')).toBeHidden()
})

test('a step back closes the sheet over the goods, and leaves the shop if there is none', async ({
  page,
}) => {
  await page.goto(SHOP)
  await page.getByRole('tab', { name: '商品' }).click()
  const sheet = top(page).locator('.ware-select')
  for (const close of [() => goBack(page), () => press(page, '关闭')]) {
    await row(page, BOXED).getByRole('button', { name: '购买' }).click()
    await expect(sheet).toBeVisible()
    await close()
    await expect(sheet).toBeHidden()
    await expect(row(page, BOXED)).toBeVisible()
  }
  await goBack(page)
  await expect(page).toHaveURL('about:blank')
})
