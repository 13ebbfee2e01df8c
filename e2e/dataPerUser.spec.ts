/*
 * Checks that carts, goods selected for bills and sign-ins belong to the right user, company and
 * shop. Customers fill a cart without an account, then sign in, sign out, change shops or get
 * refused, and the count on the cart button shows whose cart is in use. Staff select goods for a
 * bill in different companies and in two browser tabs. The helpers leave the client on the tab
 * where the next one can start, so their order matters.
 */
import type { Page } from '@playwright/test'
import { press } from './billPage'
import {
  ADMIN,
  IN_TWO_COMPANIES,
  expect,
  expectUser,
  openPageNames,
  openTab,
  signIn,
  submitLogin,
  test,
  topPage,
} from './client'
import { CUSTOMER, SHOP_URL } from './customer'

const OTHER_SHOP = '/?app_id=101&tenant_app_id=58'
const NEWCOMER = '13400134000'
const IN_BOTH_SHOPS = '13300133000'
const WATER = '晨光里矿泉水 1.5L'

/** Expects this number of different goods on the cart button. */
const expectCartCount = (page: Page, count: string) =>
  expect(
    topPage(page).getByRole('button', { name: '购物车' }).filter({ visible: true }),
  ).toHaveText(count)

/**
 * Works only while nobody is signed in, because it taps 登录/注册. It ends on the first page, where
 * the cart button is checked.
 */
async function signInAs(page: Page, account: string, userName: string) {
  await openTab(page, '我的')
  await topPage(page).getByText('登录/注册').click()
  await submitLogin(page, account)
  await expectUser(page, userName)
  await openTab(page, '首页')
}

async function signOut(page: Page) {
  await openTab(page, '我的')
  await press(page, '退出登录')
  // Signing out leads to the sign-in page. Going back leaves it without signing in, so that the
  // shop is used without an account.
  await press(page, '返回')
  await openTab(page, '首页')
}

test('a cart filled before signing in goes to the customer who signs in, and to nobody else', async ({
  page,
  server,
}) => {
  await page.goto(SHOP_URL)
  // Two different goods are needed for a count of 2, since the cart button ignores how many pieces
  // there are of each.
  for (const index of [0, 1])
    await topPage(page)
      .locator('.half-card')
      .nth(index)
      .getByRole('button', { name: '增加' })
      .click()
  await expectCartCount(page, '2')

  await signInAs(page, CUSTOMER, '林晓梅')
  await expectCartCount(page, '2')
  // The cart is sent to the server on its own schedule, so the latest request is polled. It must
  // carry a token, which shows that the cart was stored for the signed-in customer and not for an
  // anonymous visitor.
  await expect
    .poll(async () => (await server.requests('setCart')).at(-1))
    .toMatchObject({ token: expect.any(String), data: { cart: { quantity: 2 } } })
  await page.reload()
  await expectUser(page, '林晓梅')
  await expectCartCount(page, '2')

  // The cart must disappear with its owner and must not come back for the next customer who signs
  // in on the same device.
  await signOut(page)
  await expectCartCount(page, '')
  await signInAs(page, NEWCOMER, '何小雨')
  await expectCartCount(page, '')

  // In another shop nobody is signed in, and the cart is empty.
  await page.goto(OTHER_SHOP)
  await expect(topPage(page).locator('.half-card').first()).toBeVisible()
  // The sign-in state is read once, without retries, so the goods have to be visible first as a
  // sign that the shop has started.
  expect(await page.evaluate(() => window.lxapp!.isLogin)).toBe(false)
  await expectCartCount(page, '')

  // Visiting the other shop must not have signed the customer out of this one.
  await page.goto(SHOP_URL)
  await expectUser(page, '何小雨')
  await signOut(page)
  await signInAs(page, CUSTOMER, '林晓梅')
  await expectCartCount(page, '2')
})

test('ordering from a cart filled before signing in stores the cart, asks for the sign-in and goes on', async ({
  page,
  server,
}) => {
  await page.goto(SHOP_URL)
  const ware = topPage(page).locator('.half-card', { hasText: WATER })
  await ware.getByRole('button', { name: '增加' }).click()
  await press(page, '购物车')
  // While this response is held, the pages must still be the main page and the cart. If the
  // sign-in opened before the cart was stored, the order could go on without its goods.
  const response = await server.holdResponse('setCart')
  await topPage(page).getByRole('button', { name: '下单' }).click()
  await response.waitForRequest()
  expect(await openPageNames(page)).toEqual(['main', 'cartView'])
  await response.release()
  // The customer does not tap 下单 again: after the sign-in the client has to continue to the order
  // by itself.
  await submitLogin(page, CUSTOMER)
  await expect(topPage(page).getByRole('heading')).toHaveText('确认订单')
  await topPage(page).getByText('商品清单').click()
  await expect(topPage(page)).toContainText(WATER)
})

/**
 * Starts from a page with tabs and ends in the bill, where the bar says how many kinds and pieces
 * are selected.
 */
const expectSelected = async (page: Page, count: string) => {
  await openTab(page, '首页')
  await press(page, '快速开单')
  await expect(topPage(page).locator('.lx-submit-bar')).toContainText(count)
}

/**
 * Must be called from the bill, because its first step goes back from there. It stays on 我的, from
 * where expectSelected can go on, so the two can be called in turn.
 */
async function changeCompany(page: Page, company: string) {
  await press(page, '返回')
  await openTab(page, '我的')
  await topPage(page).getByRole('button', { name: '选择应用' }).click()
  await topPage(page).getByText(company).click()
  await expect(topPage(page).getByRole('button', { name: '选择应用' })).toContainText(company)
}

test('goods selected for a bill are kept per company and per user', async ({ page }) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  await press(page, '快速开单')
  await topPage(page).locator('.pick-ware').first().getByRole('button', { name: '增加' }).click()
  await expect(topPage(page).locator('.lx-submit-bar')).toContainText('已选1种1个')

  await changeCompany(page, '河西日用品批发')
  await expectSelected(page, '已选0种0个')
  await changeCompany(page, '福来百货商行')
  await expectSelected(page, '已选1种1个')

  // A different user signs in on the same browser and must not find the goods selected by the
  // previous one.
  await signIn(page, ADMIN)
  await expectUser(page, '李建国')
  await expectSelected(page, '已选0种0个')
})

test('two tabs of the same user select goods for the same bill', async ({ page, context }) => {
  await signIn(page)
  await press(page, '快速开单')
  const otherTab = await context.newPage()
  await otherTab.goto('/')
  await expectUser(otherTab, '李建国')
  await press(otherTab, '快速开单')
  // Each tab selects a different product. Both must then show two kinds and two pieces without a
  // reload, so neither may overwrite the selection of the other.
  for (const [tab, index] of [
    [page, 0],
    [otherTab, 1],
  ] as const)
    await topPage(tab)
      .locator('.pick-ware')
      .nth(index)
      .getByRole('button', { name: '增加' })
      .click()
  for (const tab of [page, otherTab])
    await expect(topPage(tab).locator('.lx-submit-bar')).toContainText('已选2种2个')
})

test('a page restored by the browser shows goods selected meanwhile, and the sign-out in another tab', async ({
  page,
  context,
}) => {
  // The browser has put this page aside, so it gets no storage events.
  await page.addInitScript(() =>
    addEventListener('storage', (event) => event.stopImmediatePropagation()),
  )
  // Imitates what a browser sends when it shows a page again from its back/forward cache: a
  // pageshow event with `persisted` set.
  const restorePage = () =>
    page.evaluate(
      () => void dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })),
    )
  await signIn(page)
  await press(page, '快速开单')
  const submitBar = topPage(page).locator('.lx-submit-bar')
  await expect(submitBar).toContainText('已选0种0个')

  const otherTab = await context.newPage()
  await otherTab.goto('/')
  await expectUser(otherTab, '李建国')
  await press(otherTab, '快速开单')
  await topPage(otherTab)
    .locator('.pick-ware')
    .first()
    .getByRole('button', { name: '增加' })
    .click()
  await expect(topPage(otherTab).locator('.lx-submit-bar')).toContainText('已选1种1个')
  // Reads the text once instead of using an assertion that retries. It shows that the page still
  // has the old count, so the update below can only come from restoring it.
  expect(await submitBar.textContent()).toContain('已选0种0个')
  await restorePage()
  await expect(submitBar).toContainText('已选1种1个')

  await press(otherTab, '返回')
  await openTab(otherTab, '我的')
  await press(otherTab, '退出登录')
  // The password field shows that the sign-out is complete. Restoring the page earlier could still
  // find the user signed in.
  await otherTab.getByPlaceholder('请输入密码').waitFor()
  await restorePage()
  await openTab(page, '我的')
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
})

test('shared goods can be opened without signing in', async ({ page }) => {
  await page.goto(`${SHOP_URL}&page=wareView&dync=1&wareid=570305`)
  await expect(topPage(page)).toContainText(WATER)
  await expect(topPage(page)).toContainText('¥4')
})

test('an address without a company leads to the sign-in page', async ({ page, server }) => {
  await page.goto('/?app_id=101')
  await submitLogin(page, CUSTOMER)
  await expectUser(page, '林晓梅')
  await expect(topPage(page).locator('.half-card').first()).toBeVisible()
  // No page requested data before the sign-in.
  for (const { token } of await server.requests('getPageData')) expect(token).toBeTruthy()
  // The address still names no company after a reload, so the client has to know by itself which
  // shop to open.
  await page.reload()
  await expect(topPage(page).locator('.half-card').first()).toBeVisible()
})

test('a customer of another shop is refused, and the cart is kept for the next customer who signs in', async ({
  page,
}) => {
  await page.goto(OTHER_SHOP)
  await topPage(page).locator('.half-card').first().getByRole('button', { name: '增加' }).click()
  await openTab(page, '我的')
  await topPage(page).getByText('登录/注册').click()
  await submitLogin(page, CUSTOMER)
  await expect(page.getByText('该账号没有开通此应用')).toBeVisible()
  // The refusal leaves the sign-in page open, so another account can be entered right away.
  await submitLogin(page, IN_BOTH_SHOPS)
  await expectUser(page, '郑国强')
  await openTab(page, '首页')
  // The goods were added before both attempts. The refused sign-in must not have taken or emptied
  // the cart.
  await expectCartCount(page, '1')
})
