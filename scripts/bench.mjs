// Measures how fast the built client is: size and time of the first page, opening pages, long lists and bills.
// Fails if a limit is exceeded.
import { gzipSync } from 'node:zlib'
import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { measureBill } from './benchBill.mjs'
import { measureList, measureShop, measureTaps } from './benchList.mjs'
import { measurePhone } from './benchPhone.mjs'
import { browserPath } from './browser.mjs'

const START_SIZE_LIMIT = 96

const server = await preview({ mode: 'test', preview: { port: 8091 }, logLevel: 'silent' })
const address = server.resolvedUrls.local[0]
const browser = await chromium.launch({ executablePath: browserPath() })
const context = await browser.newContext({ viewport: { width: 375, height: 667 }, hasTouch: true })
const failures = []

const report = (what, value, unit, limit) => {
  const over = limit !== undefined && value > limit
  if (over) failures.push(what)
  const most = limit === undefined ? '' : `  (at most ${limit}${over ? ', TOO MUCH' : ''})`
  console.log(`${what.padEnd(60)} ${value.toFixed(1).padStart(8)} ${unit}${most}`)
}

/** Runs code in the page and returns the milliseconds until an element is visible. */
const timeUntilVisible = (page, action, selector) =>
  page.evaluate(
    async ([run, seen]) => {
      const start = performance.now()
      ;(0, eval)(run)
      const visible = () =>
        [...document.querySelectorAll(seen)].some((element) => element.checkVisibility())
      while (!visible()) await new Promise(requestAnimationFrame)
      return performance.now() - start
    },
    [action, selector],
  )

/**
 * Measures the size and the time of the first page, until it waits for the server to say whether the user is
 * signed in.
 */
async function measureStart(whose, query, selector) {
  const page = await context.newPage()
  const bodies = []
  page.on('response', (response) => {
    if (/\.(js|css)$/.test(response.url())) bodies.push(response.body())
  })
  await page.route('**/api', () => {})
  await page.route('**/further-*', () => {})
  const start = performance.now()
  await page.goto(address + query)
  await page.locator(selector).first().waitFor()
  const taken = performance.now() - start
  const sizes = (await Promise.all(bodies)).map((body) => gzipSync(body).length)
  const size = sizes.reduce((a, b) => a + b, 0) / 1000
  report(`script and style before the first page ${whose}, gzip`, size, 'kB', START_SIZE_LIMIT)
  report(`from the address to the first page ${whose}`, taken, 'ms')
  await page.close()
}

async function signIn(page) {
  await page.evaluate(() => void window.lxapp.openPage({ page: 'login' }))
  await page.getByPlaceholder('请输入手机号/账号').fill('13900139000')
  await page.getByPlaceholder('请输入密码').fill('123456')
  // The client ignores taps right after a page has opened.
  await page.waitForTimeout(400)
  await page.getByRole('button', { name: /登.*录/ }).click()
  await page.waitForFunction(() => window.lxapp.isLogin)
}

async function measurePages(page) {
  const open = `void lxapp.openPage({ page: 'basicSetup', dyncMode: true })`
  for (const what of ['first time', 'again']) {
    const shown = await timeUntilVisible(page, open, '.page:last-child .lx-cell')
    report(`from a tap to the shown page, ${what}`, shown, 'ms')
    await page.evaluate(() => window.lxapp.view.main.back())
  }
}

await measureStart('of the staff', '', '.action-list__tiles button')
await measureStart('of customers', '?app_id=101&tenant_app_id=57', '.coupon-strip__loading')
const page = await context.newPage()
await page.goto(address)
await page.waitForFunction(() => window.lxapp?.wxmnAutoLogin)
await signIn(page)
await measurePages(page)
await measurePhone(page, address, timeUntilVisible, report)
await page.close()
await measureList(context, address, report)
await measureTaps(context, address, report)
await measureShop(context, address, report)
await measureBill(context, address, report)
await browser.close()
await server.close()
if (failures.length) process.exitCode = 1
