/*
 * Plays through signing in and out, changing the company, registering and replacing a password in
 * a real page. Most steps act on `topPage`, the page currently in front, so the order of presses
 * and returns matters. Two tests also use the `server` fixture, to read text message codes, and
 * one uses it to make a call fail.
 */
import { press } from './billPage'
import {
  ADMIN,
  CLERK,
  IN_TWO_COMPANIES,
  expect,
  expectUser,
  goBack,
  loginButton,
  openTab,
  signIn,
  submitLogin,
  test,
  topPage,
} from './client'
import { CUSTOMER, signInToShop } from './customer'

test('after signing out, the account name stays filled in, but no company data is shown', async ({
  page,
}) => {
  await signIn(page)
  await openTab(page, '我的')
  await press(page, '退出登录')
  await expect(topPage(page).getByPlaceholder('请输入手机号/账号')).toHaveValue(ADMIN)
  await goBack(page)
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
  await expect(topPage(page).getByText('退出登录')).toBeHidden()
  await press(page, '关于我们')
  // Without a session, this entry must lead to the sign-in form.
  await expect(loginButton(page)).toBeVisible()
})

test('a customer on a small phone can sign out without a network', async ({ page }) => {
  await page.setViewportSize({ width: 375, height: 580 })
  await signInToShop(page)
  // Blocking starts after the sign-in, which itself needs the server. From here on, signing out
  // has to work on the phone alone.
  await page.route('**/api', (route) => route.abort())
  await openTab(page, '我的')
  await expect(topPage(page).getByText('加载失败，点击重试')).toBeVisible()
  await press(page, '退出登录')
  await expect(topPage(page).getByPlaceholder('请输入手机号/账号')).toHaveValue(CUSTOMER)
})

test('a user with few rights is told which functions are not allowed', async ({ page }) => {
  await signIn(page, CLERK)
  await openTab(page, '我的')
  await press(page, '基本信息')
  await press(page, '供应商')
  await expect(page.getByText('您没有使用此功能的权限！')).toBeVisible()
  // The refusal must leave the user on the same page, from which the permitted goods list still
  // opens.
  await expect(topPage(page).getByRole('heading')).toHaveText('基本信息')
  await press(page, '商品信息')
  await expect(topPage(page).locator('.ware-row')).toHaveCount(30)
})

test('after changing the company, only data of the new company is shown', async ({ page }) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  const goodsNames = async () => {
    await press(page, '商品列表')
    // `allTextContents` does not wait, so the rows must be there before it reads them.
    await expect(topPage(page).locator('.ware-row')).toHaveCount(30)
    const names = await topPage(page).locator('.ware-row').allTextContents()
    await press(page, '返回')
    return names
  }
  // A locator searches anew at each use, so this one also finds the figure after the company has
  // changed.
  const sales = topPage(page).locator('.main-erp dd').first()
  // Wait for a real figure. If the initial zero were remembered, the comparison after the change
  // would prove nothing.
  await expect(sales).not.toHaveText('¥0.00')
  const before = { goods: await goodsNames(), sales: (await sales.textContent())! }

  await openTab(page, '我的')
  await topPage(page).getByRole('button', { name: '选择应用' }).click()
  await topPage(page).getByText('河西日用品批发').click()
  // The change takes a while, so this polls until the new company is active before going to the
  // home tab.
  await expect.poll(() => page.evaluate(() => window.lxapp!.tenant?.name)).toBe('河西日用品批发')
  await openTab(page, '首页')
  await expect(sales).not.toHaveText(before.sales)
  expect(await goodsNames()).not.toEqual(before.goods)
})

test('a user whom another company refuses can go on working in the current one', async ({
  page,
  server,
}) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  await openTab(page, '我的')
  // Set after the first sign-in, which would otherwise use up the single failure. Changing the
  // company calls `login` again.
  await server.setFaults({ method: 'login', times: 1, error_code: -3, msg: '账号已停用！' })
  await topPage(page).getByRole('button', { name: '选择应用' }).click()
  await topPage(page).getByText('河西日用品批发').click()
  await expect(page.getByText('账号已停用！')).toBeVisible()
  await press(page, '返回')
  await openTab(page, '首页')
  await press(page, '商品列表')
  await expect(topPage(page).locator('.ware-row')).toHaveCount(30)
})

test('a new user registers, founds a company and signs in to it', async ({ page, server }) => {
  const mobile = '13512345678'
  await page.goto('/?page=regist')
  await topPage(page).getByPlaceholder('请输入手机号').fill(mobile)
  await press(page, '获取验证码')
  // The button shows a bare number once the code has been requested. Waiting for it keeps
  // `smsCode` from asking too early.
  await expect(topPage(page).getByRole('button', { name: /^\d+$/ })).toBeVisible()
  await topPage(page).getByPlaceholder('请输入验证码').fill('0')
  await press(page, '确定')
  await expect(page.getByText('验证码错误！')).toBeVisible()
  await topPage(page)
    .getByPlaceholder('请输入验证码')
    .fill(await server.smsCode(mobile))
  await press(page, '确定')

  await topPage(page).getByPlaceholder('请输入姓名').fill('赵敏')
  // `all` does not wait for fields to appear, but filling in the name before has made sure that
  // the form is open. The password and its repetition are both matched.
  for (const field of await topPage(page).getByPlaceholder('请输入密码').all())
    await field.fill('abc123')
  await press(page, '下一步')
  await topPage(page).getByPlaceholder('请输入公司名称').fill('赵记杂货铺')
  await page.keyboard.press('Enter')
  await expect(page.getByText('注册成功！')).toBeVisible()

  await openTab(page, '我的')
  await topPage(page).getByText('登录/注册').click()
  await submitLogin(page, mobile, 'abc123')
  await expectUser(page, '赵敏')
  expect(await page.evaluate(() => window.lxapp!.tenant?.name)).toBe('赵记杂货铺')
  // The password must not be left readable in the browser's storage after signing in.
  const stored = await page.evaluate(() => JSON.stringify({ ...localStorage }))
  expect(stored).not.toContain('abc123')
})

test('a forgotten password can be replaced, and the old one stops working', async ({
  page,
  server,
}) => {
  await page.goto('/?page=login')
  await press(page, '忘记密码')
  // Placeholders match by part of their text, so without `exact` the sign-in field 请输入手机号/账号 would
  // match too.
  await topPage(page).getByPlaceholder('请输入手机号', { exact: true }).fill(ADMIN)
  await press(page, '获取验证码')
  await expect(topPage(page).getByRole('button', { name: /^\d+$/ })).toBeVisible()
  await topPage(page)
    .getByPlaceholder('请输入验证码')
    .fill(await server.smsCode(ADMIN))
  await topPage(page).getByPlaceholder('请输入新密码').fill('new-secret')
  // The repetition differs on purpose: 'new' against 'new-secret' must be refused, and the
  // corrected form can then be saved.
  await topPage(page).getByPlaceholder('请再次输入密码').fill('new')
  await press(page, '保存')
  await expect(page.getByText('两次输入的密码不一样！')).toBeVisible()
  await topPage(page).getByPlaceholder('请再次输入密码').fill('new-secret')
  await press(page, '保存')
  await expect(page.getByText('密码修改成功！')).toBeVisible()

  // Without a third argument, `submitLogin` uses its default password, the old one, which must now
  // fail.
  await submitLogin(page, ADMIN)
  await expect(page.getByText('账号或密码错误！')).toBeVisible()
  await submitLogin(page, ADMIN, 'new-secret')
  await expectUser(page, '李建国')
})
