/*
 * Starts the client under good and bad conditions and checks that it ends on a usable page: with a
 * stored, expired or refused sign-in, without a connection, with code or styles missing, and with
 * strange addresses. Tests hold or break something first, then load or reload the page, act while
 * it is incomplete, and finally release or repair it. The names of the open pages serve as proof
 * that nothing was opened twice and no sign-in page appeared without need. The counts of requests
 * do the same for calls to the server.
 */
import type { Page, Route } from '@playwright/test'
import {
  ADMIN,
  CLERK,
  IN_TWO_COMPANIES,
  expect,
  expectUser,
  fillLogin,
  goBack,
  holdLazyCode,
  loginButton,
  openPage,
  openPageNames,
  openTab,
  signIn,
  submitLogin,
  test,
  topPage,
  waitForRedraw,
  waitUntilSettled,
  type Server,
} from './client'
import { CUSTOMER, SHOP_URL } from './customer'

/**
 * The tabs serve as the sign that the start has succeeded and no other page covers the first one.
 */
const expectFirstPage = (page: Page) => expect(topPage(page).getByRole('tablist')).toBeVisible()

test('a user stays signed in, and neither password nor token is stored in plain text', async ({
  page,
  server,
}) => {
  await signIn(page)
  // Spreading copies the stored entries into a plain object, so that all keys and values end up in
  // one string to search.
  const stored = await page.evaluate(() => JSON.stringify({ ...localStorage }))
  const token = (await server.requests('checkUser')).at(-1)!.token!
  expect(token).toBeTruthy()
  // Finding the account name proves that a sign-in was stored at all. Without it, the two checks
  // below would also pass on an empty storage.
  expect(stored).toContain(ADMIN)
  expect(stored).not.toContain(token)
  expect(stored).not.toContain('123456')

  // Loading the page anew discards everything in memory. The user and the token can then come only
  // from what the browser has stored.
  await page.goto('/')
  await expectFirstPage(page)
  await expectUser(page, '李建国')
  expect((await server.requests('checkUser')).at(-1)!.token).toBe(token)
})

test('after a wrong password, everything typed stays in place', async ({ page }) => {
  await page.goto('/?page=login')
  await fillLogin(page, ADMIN, 'wrong')
  await page.keyboard.press('Enter')
  await expect(page.getByText('账号或密码错误！')).toBeVisible()
  await expect(page.getByPlaceholder('请输入手机号/账号')).toHaveValue(ADMIN)
  await expect(page.getByPlaceholder('请输入密码')).toHaveValue('wrong')
})

// The fault describes the reply to the first attempt. A message in the reply is shown to the user
// even without an error code or with HTTP status 500. Replies without a "msg" that can be read,
// including a success without a token, lead to the general message.
for (const [what, fault, message] of [
  [
    'an error page',
    { body: '<html>502 Bad Gateway</html>', status: 502 },
    '服务器繁忙，请稍后重试！',
  ],
  ['a response without an error code', { body: '{"msg":"系统维护中"}' }, '系统维护中'],
  [
    'an error with HTTP status 500',
    { status: 500, error_code: -3, msg: '账号已停用！' },
    '账号已停用！',
  ],
  [
    'an error in an unknown format',
    { status: 500, body: '{"status":500,"error":"Internal Server Error"}' },
    '服务器繁忙，请稍后重试！',
  ],
  [
    'a sign-in without a token',
    { body: '{"error_code":0,"result":{}}' },
    '服务器繁忙，请稍后重试！',
  ],
] as const)
  test(`${what} is reported, and the next attempt works`, async ({ page, server }) => {
    await page.goto('/?page=login')
    await fillLogin(page, ADMIN)
    // Limited to one call, so the second click on the same button gets a normal reply without
    // reloading the page.
    await server.setFaults({ method: 'login', times: 1, ...fault })
    const button = loginButton(page)
    await button.click()
    await expect(page.getByText(message)).toBeVisible()
    await button.click()
    await expectFirstPage(page)
  })

test('two taps during a slow sign-in send it only once', async ({ page, server }) => {
  await page.goto('/?page=login')
  await fillLogin(page, ADMIN)
  // Keeps the sign-in unanswered until both clicks have been made. Otherwise the first could
  // finish early and take the button away.
  const response = await server.holdResponse('login')
  await loginButton(page).click()
  await loginButton(page).click()
  await response.release()
  await expectFirstPage(page)
  expect(await server.requests('login')).toHaveLength(1)
  expect(await openPageNames(page)).toEqual(['main'])
})

test('without a connection, the client starts and offers a retry', async ({ page }) => {
  await page.route('**/api', (route) => route.abort())
  await page.goto('/')
  const failure = page.getByRole('alert').filter({ hasText: '网络连接失败' })
  await expect(failure).toBeVisible()
  // The block has to go before the retry, or the next attempt would fail in the same way.
  await page.unroute('**/api')
  await failure.getByRole('button', { name: '重试' }).click()
  await expect(failure).toBeHidden()
})

// The keys complete the test titles and the values answer the request for the start script. The
// second body ends inside an expression, so the browser receives it but cannot run it. In both
// cases the message and its button must work without that script.
for (const [how, response] of Object.entries({
  'does not arrive': (route: Route) => route.abort(),
  'arrives incomplete': (route: Route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'const start = (' }),
}))
  test(`code that ${how} leads to a message, not to a blank page`, async ({ page }) => {
    await page.route(/assets\/index-.*\.js/, response)
    await page.goto('/')
    await expect(page.getByRole('alert')).toContainText('启动失败')
    await page.unroute(/assets\/index-.*\.js/)
    await page.getByRole('button', { name: '重试' }).click()
    await expectFirstPage(page)
  })

test('a style sheet that fails to load is requested again', async ({ page }) => {
  // Only the first request is aborted, so the styles arrive if the client asks again. The fixed
  // position of the tabs shows that they are in effect.
  await page.route(/assets\/index-.*\.css/, (route) => route.abort(), { times: 1 })
  await page.goto('/')
  await expect(page.getByRole('tablist')).toHaveCSS('position', 'fixed')
})

// The third entry, where present, stays blocked after the first failure. It ends in "$" and so
// matches only addresses that end in ".js": "further-a.js" remains lost, while "further-a.js?1"
// gets through. The retry therefore has to use a different address, as a browser may not request a
// failed module again.
for (const [what, lostFiles, filesStillLost] of [
  ['code', /further-.*\.js/],
  ['code, which the browser requests only once,', /further-.*\.js/, /further-.*\.js$/],
  ['styles', /further-.*\.css/],
])
  test(`a page whose ${what} failed to load is reported, and the next tap opens it`, async ({
    page,
  }) => {
    await page.route(lostFiles, (route) => route.abort())
    await page.goto('/?page=login')
    const forgotButton = page.getByRole('button', { name: '忘记密码' })
    await forgotButton.click()
    await expect(page.getByText('页面加载失败，请检查网络后重试！')).toBeVisible()
    // The wide block is removed before the narrow one is added, so that an address with something
    // after ".js" is free by the second tap.
    await page.unroute(lostFiles)
    if (filesStillLost) await page.route(filesStillLost, (route) => route.abort())
    await forgotButton.click()
    await expect(topPage(page).getByRole('heading', { name: '设置新密码' })).toBeVisible()
  })

test('a tap before the code is loaded shows a message, and a restart is offered if it does not arrive', async ({
  page,
}) => {
  // Runs before the scripts of the page, also after a restart. A timeout of 60000 ms is cut to
  // 1000 ms and others keep their time, so the test sees the client give up without waiting a
  // minute.
  await page.addInitScript(() => {
    const realSetTimeout = window.setTimeout
    const shortTimeout = (time?: number) => (time === 60_000 ? 1000 : time)
    const withShortTimeouts = (run: TimerHandler, time?: number) =>
      realSetTimeout(run, shortTimeout(time))
    window.setTimeout = withShortTimeouts as typeof realSetTimeout
  })
  const releaseCode = await holdLazyCode(page)
  await page.goto('/?page=login')
  const forgotButton = page.getByRole('button', { name: '忘记密码' })
  await forgotButton.click()
  await forgotButton.click()
  await expect(page.getByText('通讯中，请稍后...')).toBeVisible()
  await expect(page.getByText('页面加载失败，重新打开后才能继续')).toBeVisible()

  // The code is let through before the restart, so that the page loaded by the button can get it.
  releaseCode()
  await page.getByRole('button', { name: '确认' }).click()
  await forgotButton.click()
  await expect(topPage(page).getByRole('heading', { name: '设置新密码' })).toBeVisible()
  // "forget" appears once: the two taps made before the restart do not open the page later on.
  expect(await openPageNames(page)).toEqual(['main', 'login', 'forget'])
})

test('a client that was updated on its server offers to restart', async ({ page }) => {
  await signIn(page)
  // Makes the code packages that the running client knows unavailable, as if newer files had taken
  // their place.
  await page.route(/assets\/codePackages-.*\.js/, (route) => route.fulfill({ status: 404 }))
  await page.route(
    ({ pathname }) => pathname === '/',
    async (route) => {
      // Takes the real start page and changes only the name of its script, for example from
      // "index-Ab3_x.js" to "index-newer.js". The client can thus tell that the server now offers
      // another build. Passing the response along keeps its status and headers.
      const response = await route.fetch()
      const body = (await response.text()).replace(/index-[\w-]+\.js/, 'index-newer.js')
      await route.fulfill({ response, body })
    },
  )
  await openPage(page, { page: 'aboutList' })
  await expect(page.getByText('程序已更新')).toBeVisible()

  // The altered page names a script that does not exist, so the restart works only with the real
  // one.
  await page.unrouteAll()
  await page.getByRole('button', { name: '确认' }).click()
  await expectFirstPage(page)
})

test('a tab whose code fails to load says so when it is open, and offers a retry', async ({
  page,
}) => {
  await signIn(page)
  const releaseCode = await holdLazyCode(page)
  await page.reload()
  await openTab(page, '库存')
  await openTab(page, '首页')
  await page.context().setOffline(true)
  // Starts listening before the code is released, because the failed request could otherwise go
  // unnoticed. It is awaited after the release.
  const lostFiles = page.waitForEvent('requestfailed')
  releaseCode()
  await lostFiles
  await waitForRedraw(page)
  const failure = topPage(page).getByRole('alert').filter({ hasText: '页面加载失败' })
  // Asked once, without waiting. The redraw before it gives the message of the hidden tab a chance
  // to show up wrongly on this one.
  expect(await failure.isVisible()).toBe(false)
  await openTab(page, '库存')
  await expect(failure).toBeVisible()
  await page.context().setOffline(false)
  await failure.getByRole('button').click()
  // The amount has to begin with a digit from 1 to 9, so an empty figure or a zero does not count
  // as loaded.
  await expect(topPage(page).getByText('金额:')).toContainText(/金额: [1-9]/)
})

// Both entries take the page and the server and resolve to a function that ends the delay. The
// first has no use for the server.
for (const [what, holdStart] of Object.entries({
  'the code of the orders is loaded': holdLazyCode,
  'the user check has ended': async (_: Page, server: Server) =>
    (await server.holdResponse('checkUser')).release,
}))
  test(`changing tabs before ${what} does not ask the customer to sign in`, async ({
    page,
    server,
  }) => {
    const releaseCode = await holdStart(page, server)
    await page.goto(SHOP_URL)
    await openTab(page, '订单')
    await openTab(page, '商品')
    void releaseCode()
    await expect(topPage(page).locator('.goods-card').first()).toBeVisible()
    // An unwanted sign-in page might open just after the goods appear, so the page names are read
    // one redraw later.
    await waitForRedraw(page)
    expect(await openPageNames(page)).toEqual(['main'])
  })

test('the client starts in spite of invalid start parameters', async ({ page }) => {
  await page.goto(
    '/?x=%&page=nothing&id=%22%3E%3Cimg%3E&tenant_app_id=abc&checkLogin=1&dyncMode=1&=',
  )
  await expectFirstPage(page)
  expect(await openPageNames(page)).toEqual(['main'])
})

test('users can sign in although the browser refuses to store anything', async ({ page }) => {
  await page.addInitScript(() => {
    // Reading the property itself throws, so even a test such as "if (window.localStorage)" fails
    // unless the client catches the error.
    const get = () => {
      throw new DOMException('denied', 'SecurityError')
    }
    for (const name of ['localStorage', 'indexedDB']) Object.defineProperty(window, name, { get })
  })
  await signIn(page)
})

test('taps during a slow start wait for the user check, and open only one page', async ({
  page,
  server,
}) => {
  await signIn(page)
  const userCheck = await server.holdResponse('checkUser')
  await page.reload()
  await openTab(page, '库存')
  await openTab(page, '首页')
  const goods = topPage(page).getByRole('button', { name: '商品列表' })
  await goods.click()
  await goods.click()
  // Confirms that the check is on its way and unanswered. The two taps above are therefore
  // waiting, and the page names must still show just the first page.
  await userCheck.waitForRequest()
  expect(await openPageNames(page)).toEqual(['main'])
  await userCheck.release()
  await expect(topPage(page).locator('.ware-row')).toHaveCount(30)
  // Both taps were made before the answer, yet they lead to one list.
  expect(await openPageNames(page)).toEqual(['main', 'basicList'])
})

test('a tap has no effect if the sign-in turns out to have expired', async ({ page, server }) => {
  await signIn(page)
  const userCheck = await server.holdResponse('checkUser', { error_code: -901001 })
  await page.reload()
  await topPage(page).getByRole('button', { name: '商品列表' }).click()
  await userCheck.release()
  // A trial click waits until the button can be pressed but does not press it. Here it marks the
  // moment when the sign-in page is ready.
  await loginButton(page).click({ trial: true })
  // Checked only once, because a message would soon disappear by itself.
  expect(await page.getByText('您没有使用此功能的权限！').isVisible()).toBe(false)
})

test('a tab that was loading when the sign-in expired is shown after signing in again', async ({
  page,
  server,
}) => {
  await signIn(page)
  const releaseCode = await holdLazyCode(page)
  const userCheck = await server.holdResponse('checkUser', { error_code: -901001 })
  await page.reload()
  await openTab(page, '库存')
  await userCheck.release()
  await loginButton(page).click({ trial: true })
  // Released only when the sign-in page is in place, so the tab was still without its code when
  // the sign-in expired.
  releaseCode()
  // Nothing is typed before this click, so the sign-in relies on what the form already holds.
  await loginButton(page).click()
  await expect(topPage(page).getByText('金额:')).toContainText(/金额: [1-9]/)
})

test('a link cannot sign the user in to another account', async ({ page, server }) => {
  await page.goto(`/?page=login&autologin=1&name=${ADMIN}&password=123456`)
  await expect(page.getByPlaceholder('请输入密码')).toBeVisible()
  await expect(page.getByPlaceholder('请输入手机号/账号')).toHaveValue('')
  // An empty account field alone would not rule out a sign-in in the background, so the requests
  // are counted too.
  expect(await server.requests('login')).toHaveLength(0)
})

test('several responses that report an expired sign-in sign the user out only once', async ({
  page,
  server,
}) => {
  await signIn(page)
  await server.expireSignIns()
  await page.evaluate(() => {
    const { event } = window.lxapp!
    window.signOuts = 0
    event.add('test', (id) => void (id === 1 && window.signOuts!++))
    // The three calls are not awaited, so they overlap and each can report the expired sign-in.
    // The handler above counts events with id 1, and exactly one is expected.
    for (let call = 0; call < 3; call++) void event.run(0)
  })
  await expect(page.getByPlaceholder('请输入密码')).toBeVisible()
  expect(await openPageNames(page)).toEqual(['main', 'login'])
  expect(await page.evaluate(() => window.signOuts)).toBe(1)
  await loginButton(page).click()
  await expectFirstPage(page)
  await expect.poll(() => page.evaluate(() => window.lxapp!.isLogin)).toBe(true)
})

test('after leaving the sign-in page, the tab offers to sign in', async ({ page, server }) => {
  await signIn(page)
  await server.expireSignIns()
  await openTab(page, '库存')
  // The sign-in page must have opened before the step back, or there would be nothing to close.
  await expect(page.getByPlaceholder('请输入密码')).toBeVisible()
  await goBack(page)
  await expect(topPage(page).getByText('登录后可查看')).toBeVisible()
})

test('a late response to an earlier sign-in does not end the current one', async ({
  page,
  server,
}) => {
  await signIn(page)
  const response = await server.holdResponse('getPageData', { error_code: -901001 })
  await openTab(page, '库存')
  // The request must leave under the first sign-in. Signing in again before that would make its
  // error belong to the current one.
  await response.waitForRequest()
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
  await loginButton(page).click()
  await expectFirstPage(page)
  await expectUser(page, '李建国')
  await response.release()
  expect(await page.evaluate(() => window.lxapp!.isLogin)).toBe(true)
  expect(await openPageNames(page)).toEqual(['main'])
})

// Each address ends so that a parameter can be appended directly: "/?" becomes "/?page=login".
for (const [who, name, address] of [
  ['a staff member', ADMIN, '/?'],
  ['a customer', CUSTOMER, `${SHOP_URL}&`],
])
  test(`${who} whose sign-in has expired sees only one sign-in page, even if the address asks for it too`, async ({
    page,
    server,
  }) => {
    await signIn(page, name, undefined, address)
    await server.expireSignIns()
    // Registered before the page loads, so that a quick response is not missed. The calls are told
    // apart by the method name in their body, and a request without a body does not match.
    const userCheck = page.waitForResponse(
      (response) => !!response.request().postData()?.includes('"checkUser"'),
    )
    await page.goto(`${address}page=login`)
    await userCheck
    await waitUntilSettled(page)
    expect(await openPageNames(page)).toEqual(['main', 'login'])
  })

test('an asynchronous job on the server is polled until it ends', async ({ page, server }) => {
  await server.setFaults({ method: 'checkUser', times: 1, job: [-102004, 1] })
  await page.goto('/?page=login')
  await expect(page.getByPlaceholder('请输入密码')).toBeVisible()
  const polls = (await server.requests()).filter(({ method }) => method === 'checkAsyncAction')
  // The user check is answered with a job instead of a result, and the client asks for its state
  // until it ends. Fewer polls would mean that it gave up, more that it went on after the end.
  expect(polls).toHaveLength(3)
})

test('a user of several companies chooses one of them', async ({ page }) => {
  await signIn(page, IN_TWO_COMPANIES, '河西日用品批发')
  expect(await page.evaluate(() => window.lxapp!.tenant?.name)).toBe('河西日用品批发')
})

declare global {
  // Makes the counter known to the type checker for the functions that run in the page. It is
  // optional because it does not exist until a test sets it.
  interface Window {
    signOuts?: number
  }
}

test('a signed-in user can go on although the user check at the start got no response', async ({
  page,
  server,
}) => {
  await signIn(page)
  // Just one response is lost, so calls made by the later tap are answered normally. A missing
  // answer must not be treated like a refusal.
  await server.setFaults({ method: 'checkUser', times: 1, lost: true })
  await page.reload()
  await expect(page.getByRole('alert')).toContainText('服务器繁忙，请稍后重试！')
  await topPage(page).getByRole('button', { name: '销售单', exact: true }).click()
  await expect(topPage(page).getByRole('heading', { name: '销售单' })).toBeVisible()
  await expect(page.getByRole('alert')).toBeHidden()
})

test('a user whose stored sign-in is refused can sign in again', async ({ page, server }) => {
  await signIn(page)
  await server.setFaults({ method: 'checkUser', times: 1, error_code: -1, msg: '该账号已停用！' })
  await page.reload()
  await expect(page.getByRole('alert')).toContainText('该账号已停用！')
  await openTab(page, '我的')
  await topPage(page).getByText('登录/注册').click()
  // Another account is used, so the name expected below cannot be left over from the refused
  // sign-in.
  await submitLogin(page, CLERK)
  await expectUser(page, '陈小明')
  await expect(page.getByRole('alert')).toBeHidden()
})
