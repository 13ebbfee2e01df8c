/*
 * Starts the client in a plain browser, in the phone app, in WeChat's browser and in a mini
 * program, and checks which device it reports and how it reacts to events from outside. The
 * surroundings are imitated by init scripts and the user agent, which have to be set before the
 * page loads. Tests then read the client's state from `window.lxapp`, and what it told the server
 * from the request log. Several tests hold back a reload, a picture or a response, so that two
 * events meet in a fixed order.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page, Route } from '@playwright/test'
import { openNewBill } from './billPage'
import { openGoodsList, saveWare, wareRow } from './warePage'
import { ADMIN, expect, signIn, submitLogin, test, topPage } from './client'

const standIn = (name: string) => ({ path: `devserver/standins/${name}.js` })
/**
 * Takes the latest user check, because a client can send several. The result is undefined until
 * one was sent, which lets a polling test go on waiting.
 */
const reportedDevice = async (server: {
  requests(method: string): Promise<{ device?: number }[]>
}) => (await server.requests('checkUser')).at(-1)?.device

test('the client reports that it runs in a browser', async ({ page, server }) => {
  await page.goto('/')
  await expect(topPage(page).getByRole('tablist')).toBeVisible()
  await expect.poll(() => reportedDevice(server)).toBe(0)
})

test('in the phone app, the client reports its device, stays signed in, and reacts to the back key', async ({
  page,
  server,
}) => {
  await page.addInitScript(standIn('container'))
  await page.goto('/?isapp=1')
  await expect(topPage(page).getByRole('tablist')).toBeVisible()
  // `void` drops the result; `evaluate` would otherwise wait for a returned promise.
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
  await submitLogin(page, ADMIN)
  await expect.poll(() => page.evaluate(() => window.lxapp!.isLogin)).toBe(true)
  expect((await server.requests('checkUser')).at(-1)).toMatchObject({
    device: 1,
    deviceid: 'phone-1',
  })

  await page.reload()
  // The reload discards everything in memory, so the sign-in has to come from what the client has
  // stored. `lxapp` may be missing while the page loads, hence the `?.`.
  await expect.poll(() => page.evaluate(() => window.lxapp?.isLogin)).toBe(true)

  const pressBack = () => page.evaluate(() => void window.pressBack!())
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'basicSetup', dyncMode: true }))
  await expect(topPage(page).getByRole('heading')).toHaveText('基本信息')
  await pressBack()
  await expect(topPage(page).getByRole('tablist')).toBeVisible()
  await pressBack()
  // The second press comes while the question is already open and must not open another one.
  await pressBack()
  await expect(page.getByText('确认退出应用吗？')).toHaveCount(1)
  await page.getByRole('button', { name: '取消' }).click()
  // After the refusal, nothing may have been asked of the container. Only the confirmed question
  // below leads to `closeApp`.
  expect(await page.evaluate(() => window.containerCalls)).toEqual([])
  await pressBack()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => page.evaluate(() => window.containerCalls)).toEqual([['closeApp']])
})

test('the client starts in a container without a back key', async ({ page }) => {
  await page.addInitScript(standIn('container'))
  // Relies on the container script having run first, as `window.container` must exist here.
  await page.addInitScript(() => delete window.container!.onBackKey)
  await page.goto('/?isapp=1')
  await expect(topPage(page).getByRole('tablist')).toBeVisible()
})

test('opened for the phone app but outside of it, the client says so', async ({ page }) => {
  // The clock is replaced before the page loads, so that the client's timers run on it. The 11
  // seconds then pass at once.
  await page.clock.install()
  await page.goto('/?isapp=1')
  await page.clock.fastForward(11_000)
  await expect(page.getByRole('alert')).toContainText('请从应用内打开')
})

const TOO_LATE = '图片来得太晚，没有加入商品！'

/** Adds a WeChat account to the company, in the response to the user check. */
async function addWeChatAccount(route: Route) {
  // Requests to `/api` are told apart by their body. All but the user check go on unchanged.
  if (!route.request().postData()?.includes('"checkUser"')) return route.continue()
  // Lets the server answer first and changes only one field, so the rest of the response stays
  // real.
  const response = await (await route.fetch()).json()
  response.result.system.wx_app_id = 'wx1'
  await route.fulfill({ json: response })
}

test.describe('inside WeChat', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 14) MicroMessenger/8.0' })

  test("the client reports that it runs in WeChat's browser", async ({ page, server }) => {
    await page.addInitScript(standIn('weixin'))
    await signIn(page)
    await expect.poll(() => page.evaluate(() => window.lxapp!.isLogin)).toBe(true)
    expect(await reportedDevice(server)).toBe(2)
  })

  test('no page opens while the client reloads for the WeChat account of the company', async ({
    page,
  }) => {
    await page.addInitScript(standIn('weixin'))
    await signIn(page)
    // Added after the sign-in, so the account only shows up at the reload further down.
    await page.route('/api', addWeChatAccount)
    // Delays the client's own reload by a second. During that time the old page can still be
    // tapped.
    await page.route(/wx_app_id/, async (route) => {
      await sleep(1000)
      await route.continue()
    })
    // The page taps by itself, because Playwright would wait until it is loaded.
    await page.addInitScript(() => {
      const tap = setInterval(() => {
        const tiles = [...document.querySelectorAll<HTMLElement>('.action-list__tiles button')]
        const tile = tiles.find(({ innerText }) => innerText.includes('销售单'))
        // Taps only when signed in, with the tile present and no query in the address. This script
        // runs again after the client has reloaded itself, but the address then has a query, so
        // there is no second tap.
        if (!window.lxapp?.isLogin || !tile || location.search) return
        clearInterval(tap)
        tile.click()
      }, 20)
      addEventListener('pagehide', () => {
        // The session storage outlives the reload, unlike the variables of the page. It records
        // which pages were open at the moment of leaving: "main" alone means that the tap opened
        // nothing.
        sessionStorage.left = window.lxapp!.view.main.pages.join()
      })
    })
    await page.reload()
    await page.waitForURL(/wx_app_id=wx1/)
    expect(await page.evaluate(() => sessionStorage.left as string)).toBe('main')
    await openNewBill(page, '销售单')
    await expect(topPage(page).getByRole('textbox', { name: '单据编号' })).toBeVisible()
  })

  test('an open page stays open when the reload for the WeChat account takes too long', async ({
    page,
  }) => {
    await page.addInitScript(standIn('weixin'))
    await signIn(page)
    await page.route('/api', addWeChatAccount)
    // The promise resolves with the intercepted request, which stays pending until the test
    // continues it. That plays the slow reload.
    const reload = new Promise<Route>((resolve) => page.route(/wx_app_id/, resolve))
    await page.reload()
    const route = await reload
    await openNewBill(page, '销售单')
    // The client may have given up the reload by now, in which case continuing fails. Both
    // outcomes are fine here, because the checks below decide.
    await route.continue().catch(() => {})
    await expect(topPage(page).getByRole('textbox', { name: '单据编号' })).toBeVisible()
    expect(new URL(page.url()).search).toBe('')
  })

  test('an open page stays open when the WeChat SDK fails to load', async ({ page }) => {
    await signIn(page)
    await openNewBill(page, '销售单')
    await page.evaluate(() => {
      const script = document.createElement('script')
      script.src = 'http://127.0.0.1:9/sdk.js'
      const failed = new Promise((resolve) => (script.onerror = resolve))
      document.head.append(script)
      // Returning the promise makes `evaluate` wait for the load error, so the check below comes
      // after it.
      return failed
    })
    await expect(topPage(page).getByRole('textbox', { name: '单据编号' })).toBeVisible()
  })

  test('goods can be shared once WeChat has accepted them, and a failure is reported', async ({
    page,
    server,
  }) => {
    await page.addInitScript(standIn('weixin'))
    await signIn(page)
    await openGoodsList(page)
    const share = async () => {
      await wareRow(page, 'SP0001').getByRole('button', { name: '分享' }).click()
      await page.locator('.ware-share__button').click()
    }
    const guide = page.getByText('点击右上角')
    // Only the first request for a signature fails, so the same steps succeed when they are
    // repeated.
    await server.setFaults({ method: 'kvsGetWxSign', times: 1, lost: true })
    await share()
    await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
    await expect(guide).toBeHidden()
    await page.getByRole('button', { name: '确认' }).click()
    await share()
    await expect(guide).toBeVisible()
    const link = await page.evaluate(() => window.shared?.link)
    expect(link).toContain('page=wareView')
  })

  /** Enters a new ware and chooses a picture for it, which WeChat delivers when the test calls `handOver`. */
  async function enterWare(page: Page) {
    await page.addInitScript(standIn('weixin'))
    await signIn(page)
    await openGoodsList(page)
    await page.evaluate(() => {
      // Keeps the original function before it is replaced. The replacement only remembers the
      // options, and the picture arrives when `handOver` passes them on.
      const { getLocalImgData } = window.wx!
      window.wx!.getLocalImgData = (options) => {
        window.handOver = () => getLocalImgData(options)
      }
    })
    await topPage(page).getByRole('button', { name: '新增' }).click()
    await topPage(page).getByLabel('名称', { exact: true }).fill('晚霞台灯')
    await topPage(page).getByRole('button', { name: '增加图片' }).click()
    // `handOver` exists only once the client has asked for the picture. Calling it earlier would
    // fail.
    await page.waitForFunction(() => window.handOver)
  }

  test('a picture that arrives after its ware was saved is reported as not added', async ({
    page,
  }) => {
    await enterWare(page)
    await saveWare(page)
    await expect(wareRow(page, '晚霞台灯')).toBeVisible()
    await page.evaluate(() => window.handOver!())
    await expect(page.getByText('页面已关闭，图片没有加入！')).toBeVisible()
  })

  test('a picture that arrives while its ware is being saved is reported as not added', async ({
    page,
    server,
  }) => {
    await enterWare(page)
    const response = await server.holdResponse('saveBasic')
    // Not awaited yet, because the save cannot finish while its response is held back.
    const saved = saveWare(page)
    await response.waitForRequest()
    await page.evaluate(() => window.handOver!())
    await expect(page.getByText(TOO_LATE)).toBeVisible()
    await response.release()
    await saved
    // Checked again after the save, whose own messages must not hide this one.
    await expect(page.getByText(TOO_LATE)).toBeVisible()
  })

  test('a picture that arrives when the next ware is being entered is reported as not added', async ({
    page,
  }) => {
    await enterWare(page)
    // This button saves and goes on with the next ware. The picture belongs to the ware before, so
    // it must not end up in the new one.
    await topPage(page).getByRole('button', { name: '保存新增' }).click()
    await expect(page.getByText('保存成功！')).toBeVisible()
    await page.evaluate(() => window.handOver!())
    await expect(page.getByText(TOO_LATE)).toBeVisible()
  })

  test('in a mini program, the account is linked to the WeChat user who opened it', async ({
    page,
    server,
  }) => {
    await page.addInitScript(() => (window.name = 'mini'))
    await page.addInitScript(standIn('weixin'))
    await page.goto('/?wx_app_id=wx1&open_id=me')
    await page.waitForFunction(() => window.lxapp?.wxmnAutoLogin)
    await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
    await submitLogin(page, ADMIN)
    // The request is sent some time after the sign-in, so it is polled for before its data is
    // read.
    await expect.poll(async () => (await server.requests('wxThirdBand')).length).toBe(1)
    expect((await server.requests('wxThirdBand'))[0].data).toEqual({ mini: 1, open_id: 'me' })
    expect(await reportedDevice(server)).toBe(3)
  })
})

declare global {
  // The members are optional, because each exists only in tests whose scripts set it.
  interface Window {
    shared?: { link: string }
    /** Delivers the chosen picture, as WeChat would. */
    handOver?: () => void
    pressBack?: () => Promise<void>
    containerCalls?: unknown[]
  }
}
