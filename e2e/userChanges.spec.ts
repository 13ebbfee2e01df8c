/*
 * Checks what remains of a session when the user, the company or the sign-in changes: the company,
 * cached records, figures and open pages. The tests act through the pages, and read or trigger
 * what is not visible there through window.lxapp. The server fixture holds back, fails or loses
 * single responses, which brings about orders of events that normally depend on chance. A hold or
 * fault must therefore be set up before the step that sends the request, and after earlier steps
 * that would use it up.
 */
import type { Page } from '@playwright/test'
import { press } from './billPage'
import {
  ADMIN,
  CLERK,
  IN_TWO_COMPANIES,
  expect,
  expectUser,
  loginButton,
  openLogin,
  openPage,
  openPageNames,
  openTab,
  signIn,
  submitLogin,
  test,
  topPage,
  waitUntilSettled,
  type Server,
} from './client'

const companyName = (page: Page) => page.evaluate(() => window.lxapp!.tenant?.name)
const sales = (page: Page) => topPage(page).locator('.main-erp dd').first()

/**
 * Returns after the last tap without waiting for the change, so that callers can fail, delay or
 * leave it. Those who need the new company wait for it themselves.
 */
async function chooseCompany(page: Page, name: string) {
  await openTab(page, '我的')
  await topPage(page).getByRole('button', { name: '选择应用' }).click()
  await topPage(page).getByText(name).click()
}

test('late responses for the previous company change nothing in the new one', async ({
  page,
  server,
}) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  // Waits for real figures. Otherwise the ¥0.00 shown before they arrive could be remembered as
  // the sales of the first company.
  await expect(sales(page)).not.toHaveText('¥0.00')
  const firstSales = await sales(page).textContent()

  // A user check, figures and a record of the first company. Their responses are kept back.
  const lateResponses = await Promise.all(
    ['checkUser', 'getParams', 'searchBasic'].map((method) => server.holdResponse(method)),
  )
  // The calls are started but not awaited, because their responses are held back and the
  // evaluation would not end.
  await page.evaluate(() => {
    const { event, cache, operatorService } = window.lxapp!
    void operatorService.check()
    void event.run(6)
    void cache[306]!.getData(570009).catch(() => {})
  })
  // All three requests must have left before the company changes, or they would no longer belong
  // to the first one.
  for (const response of lateResponses) await response.waitForRequest()
  await chooseCompany(page, '河西日用品批发')
  await expect.poll(() => companyName(page)).toBe('河西日用品批发')
  // Holding back the figures of the new company makes the state before them observable: it must be
  // ¥0.00, not the sales of the previous company.
  const salesResponse = await server.holdResponse('getParams')
  await openTab(page, '首页')
  await expect(sales(page)).toHaveText('¥0.00')
  await salesResponse.release()
  await expect(sales(page)).not.toHaveText('¥0.00')
  const secondSales = await sales(page).textContent()
  // The two companies must have different sales, or the comparison after the late responses would
  // prove nothing.
  expect(secondSales).not.toBe(firstSales)
  for (const response of lateResponses) await response.release()
  await expect(sales(page)).toHaveText(secondSales!)
  expect(await companyName(page)).toBe('河西日用品批发')
  // The late record of the first company must not enter the cache, where it would pass for a
  // warehouse of the second.
  expect(await page.evaluate(() => window.lxapp!.cache[306]!.datas.size)).toBe(0)
})

test('when the user check fails after a change of company, no data of the old company stays', async ({
  page,
  server,
}) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  await openTab(page, '库存')
  const stock = topPage(page).locator('.entry-panel__figures:visible')
  // The unit 万 in the stock figures shows that data of the first company has loaded. Its absence
  // later shows that they were cleared.
  await expect(stock).toContainText('万')
  await server.setFaults({ method: 'checkUser', times: 1, error_code: -5, msg: '服务器维护中！' })
  await chooseCompany(page, '河西日用品批发')
  const failure = page.getByRole('alert').filter({ hasText: '服务器维护中！' })
  await expect(failure).toBeVisible()
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
  // The message stays on every tab, and no tab asks for a sign-in, because only the user check has failed.
  await openTab(page, '库存')
  await expect(stock).not.toContainText('万')
  // A sign-in page would appear here as a second name.
  expect(await openPageNames(page)).toEqual(['main'])
  await failure.getByRole('button', { name: '重试' }).click()
  await expectUser(page, '王芳')
  expect(await companyName(page)).toBe('河西日用品批发')
})

test('a user whom one company refuses can sign in to another', async ({ page, server }) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  // With this error code the way on is a new sign-in, whereas the code -5 in the previous test
  // leaves a retry.
  await server.setFaults({ method: 'checkUser', times: 1, error_code: -1, msg: '该账号已停用！' })
  await chooseCompany(page, '河西日用品批发')
  await topPage(page).getByText('登录/注册').click()
  // Nothing is typed before this, so the form must still hold the name and password. The list of
  // companies then allows going back to the first one.
  await loginButton(page).click()
  await topPage(page).getByText('福来百货商行').click()
  await expectUser(page, '王芳')
  expect(await companyName(page)).toBe('福来百货商行')
})

test('a change of company that was left before the server responded has no effect', async ({
  page,
  server,
}) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')
  // Choosing a company sends a login request. Holding it back leaves time to go back and open
  // another page before the server responds.
  const response = await server.holdResponse('login')
  await chooseCompany(page, '河西日用品批发')
  await response.waitForRequest()
  await press(page, '返回')
  await openPage(page, { page: 'basicList', basictype: 306 })
  await response.release()
  // The late response needs time to take effect. Without this wait, the checks below would pass
  // before it could do any harm.
  await waitUntilSettled(page)
  expect(await companyName(page)).toBe('福来百货商行')
  expect(await openPageNames(page)).toEqual(['main', 'basicList'])
})

test('a sign-in whose user check returns no user is reported, and a retry is offered', async ({
  page,
  server,
}) => {
  // The error code 0 marks a success, so only the missing user can reveal that the response is
  // unusable.
  await server.setFaults({ method: 'checkUser', times: 2, body: '{"error_code":0,"result":{}}' })
  await openLogin(page)
  await submitLogin(page, ADMIN)
  const failure = page.getByRole('alert').filter({ hasText: '服务器繁忙，请稍后重试！' })
  await failure.getByRole('button', { name: '重试' }).click()
  await expectUser(page, '李建国')
  await expect(failure).toBeHidden()
})

/** Signs in as the administrator, and lets the sign-in expire while a list is open. */
async function expireSignInOverList(page: Page, server: Server) {
  await signIn(page)
  await openPage(page, { page: 'basicList', basictype: 306 })
  await expect(topPage(page).getByRole('heading')).toHaveText('仓库管理')
  await expireSignIn(page, server)
}

async function expireSignIn(page: Page, server: Server) {
  await server.expireSignIns()
  // The client learns of the expiry only from its next request, so a user check is triggered. It
  // is not awaited; the password field shows that the client has reacted.
  await page.evaluate(() => void window.lxapp!.operatorService.check())
  await page.getByPlaceholder('请输入密码').waitFor()
}

test('after signing in again, open pages stay for the same user, but not for another one', async ({
  page,
  server,
}) => {
  await expireSignInOverList(page, server)
  await submitLogin(page, ADMIN)
  await expectUser(page, '李建国')
  // The same user comes first, because signing in as another one closes the list that this check
  // needs.
  await expect.poll(() => openPageNames(page)).toEqual(['main', 'basicList'])
  await expireSignIn(page, server)
  await submitLogin(page, CLERK)
  await expectUser(page, '陈小明')
  await expect.poll(() => openPageNames(page)).toEqual(['main'])
})

for (const [who, effect, name, pages] of [
  ['another user', 'closes', CLERK, ['main']],
  ['the same user', 'keeps', ADMIN, ['main', 'basicList']],
] as const)
  test(`signing in as ${who} ${effect} the open pages, even if the user check fails`, async ({
    page,
    server,
  }) => {
    await expireSignInOverList(page, server)
    // Set only after the expiry, since the user check that discovers the expiry would otherwise
    // use up the fault. As the check after the sign-in fails, the pages must be kept or closed
    // without its result.
    await server.setFaults({ method: 'checkUser', times: 1, error_code: -5, msg: '服务器维护中！' })
    await submitLogin(page, name)
    await expect(page.getByText('服务器维护中！').filter({ visible: true })).toBeVisible()
    await expect.poll(() => openPageNames(page)).toEqual(pages)
  })

test('two tabs with two users keep their own sign-ins', async ({ page, context }) => {
  await signIn(page, IN_TWO_COMPANIES, '福来百货商行')

  // Tabs of one context share cookies and local storage, so the later sign-in could replace that
  // of the first tab.
  const otherTab = await context.newPage()
  await signIn(otherTab, ADMIN)

  await chooseCompany(page, '河西日用品批发')
  await expect.poll(() => companyName(page)).toBe('河西日用品批发')
  await expectUser(page, '王芳')

  // The form is submitted as it stands. It must sign in this tab's user, although the other tab
  // has signed in since.
  await otherTab.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
  await loginButton(otherTab).click()
  await expect.poll(() => openPageNames(otherTab)).toEqual(['main'])
  await expectUser(otherTab, '李建国')
  await press(page, '退出登录')
  await page.getByPlaceholder('请输入密码').waitFor()
  // After the sign-out in the first tab, a reload shows whether this tab can restore its own
  // sign-in.
  await otherTab.reload()
  await expectUser(otherTab, '李建国')
})

/** Registers a new user who founds a company. The responses are lost. */
async function foundCompanyWithoutResponse(page: Page, server: Server) {
  const mobile = '13512345678'
  await page.goto('/?page=regist')
  await topPage(page).getByPlaceholder('请输入手机号').fill(mobile)
  await press(page, '获取验证码')
  // The button shows only a number once the code has been requested. Before that, the server may
  // have no code to return.
  await expect(topPage(page).getByRole('button', { name: /^\d+$/ })).toBeVisible()
  await topPage(page)
    .getByPlaceholder('请输入验证码')
    .fill(await server.smsCode(mobile))
  await press(page, '确定')
  await topPage(page).getByPlaceholder('请输入姓名').fill('赵敏')
  for (const field of await topPage(page).getByPlaceholder('请输入密码').all())
    await field.fill('abc')

  // The loss of this response does not stop the registration: the page for the company name still
  // follows. Only the second loss is reported to the user.
  await server.setFaults({ method: 'tenantOperatorReg', times: 1, lost: true })
  await press(page, '下一步')
  await topPage(page).getByPlaceholder('请输入公司名称').fill('赵记杂货铺')
  await server.setFaults({ method: 'tenantOperatorCreateApp', times: 1, lost: true })
  await press(page, '确定')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
}

test('a company whose response was lost is not founded twice', async ({ page, server }) => {
  await foundCompanyWithoutResponse(page, server)
  // The client remembers the unconfirmed command, also when the user starts over.
  await press(page, '返回')
  await press(page, '确定')
  // The count of one proves that the company was founded although its response never arrived.
  await expect(topPage(page).getByText('已加入企业(1)')).toBeVisible()
  await press(page, '确定')
  await expect(page.getByText('上次提交可能已成功，是否再次提交？')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  await expect.poll(() => openPageNames(page)).toEqual(['main'])
  // Cancelling the question must not send the command again, so the server has still seen a single
  // request.
  expect(await server.requests('tenantOperatorCreateApp')).toHaveLength(1)
})

test('joining a company is possible after the response to founding one was lost', async ({
  page,
  server,
}) => {
  await foundCompanyWithoutResponse(page, server)
  // The unconfirmed founding must not hold up a different command. The request to join is sent
  // once.
  await openTab(page, '加入企业')
  await topPage(page).getByPlaceholder('请输入企业号').fill('100001')
  await topPage(page).getByPlaceholder('请输入邀请码').fill('2468')
  await press(page, '确定')
  await expect(page.getByText('申请加入企业成功，请等待管理员审核！')).toBeVisible()
  expect(await server.requests('tenantOperatorInvite')).toHaveLength(1)
})
