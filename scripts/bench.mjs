// What the browser loads before the first page can be used, how long pages take, and how a long list fares.
import { gzipSync } from 'node:zlib'
import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { measureBill } from './benchBill.mjs'
import { browserPath } from './browser.mjs'

const LIMIT = 120
const ROWS = 3000
const PAGE = 30

const server = await preview({ preview: { port: 8091 }, logLevel: 'silent' })
const address = server.resolvedUrls.local[0]
const browser = await chromium.launch({ executablePath: browserPath() })
const context = await browser.newContext({ viewport: { width: 375, height: 667 }, hasTouch: true })
const failures = []

const say = (what, value, unit, limit) => {
  const over = limit !== undefined && value > limit
  if (over) failures.push(what)
  const most = limit === undefined ? '' : `  (at most ${limit}${over ? ', TOO MUCH' : ''})`
  console.log(`${what.padEnd(52)} ${value.toFixed(1).padStart(8)} ${unit}${most}`)
}

/** Milliseconds in the page from an action until an element is seen. */
const timeUntil = (page, action, selector) =>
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

async function measureStart() {
  const page = await context.newPage()
  const bodies = []
  page.on('response', (response) => {
    if (/\.(js|css)$/.test(response.url())) bodies.push(response.body())
  })
  const start = performance.now()
  await page.goto(address)
  await page.locator('.action-list__tiles button').first().waitFor()
  const taken = performance.now() - start
  const sizes = (await Promise.all(bodies)).map((body) => gzipSync(body).length)
  say(
    'script and style before the first page, gzip',
    sizes.reduce((a, b) => a + b, 0) / 1000,
    'kB',
    LIMIT,
  )
  say('from the address to the first page', taken, 'ms')
  return page
}

async function signIn(page) {
  await page.evaluate(() => void window.lxapp.openPage({ page: 'login' }))
  await page.getByPlaceholder('请输入手机号/账号').fill('13900139000')
  await page.getByPlaceholder('请输入密码').fill('123456')
  await page.getByRole('button', { name: /登.*录/ }).click()
  await page.waitForFunction(() => window.lxapp.isLogin)
}

async function measurePages(page) {
  const open = `void lxapp.openPage({ page: 'basicSetup', dyncMode: true })`
  for (const what of ['first time', 'again']) {
    const shown = await timeUntil(page, open, '.page:last-child .lx-cell')
    say(`from a tap to the shown page, ${what}`, shown, 'ms')
    await page.evaluate(() => window.lxapp.view.main.back())
  }
}

/** A list of 3,000 rows, answered here; pages follow each other without the pause that people get. */
async function measureList() {
  const page = await context.newPage()
  await page.addInitScript(() => {
    const later = window.setTimeout
    window.setTimeout = (run, time, ...values) => later(run, time === 1000 ? 0 : time, ...values)
  })
  await page.route('**/api', async (route) => {
    const { method, data } = route.request().postDataJSON()
    const [id, source] = Object.entries(data?.components ?? {})[0] ?? []
    if (method !== 'getPageData' || source.servermethod !== 'basicList') return route.continue()
    const detail = Array.from({ length: PAGE }, (_, row) => {
      const number = source.pageid * PAGE + row + 1
      return { id: number, name: `山泉矿泉水 ${number}`, code: `SP${number}`, clientprice: 2.5 }
    })
    const list = { detail, foot: { totalpage: ROWS / PAGE } }
    const result = { components: { [id]: { servermethod: source.servermethod, data: { list } } } }
    return route.fulfill({ json: { error_code: 0, msg: '', result } })
  })
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.isLogin)
  await page.evaluate(
    () => void window.lxapp.openPage({ page: 'basicList', dyncMode: true, basictype: 308 }),
  )

  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable')
  const work = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration').value * 1000
  }
  const shown = (pages) =>
    page.waitForFunction(
      (count) => document.getElementsByClassName('lx-list-page').length === count,
      pages,
    )
  const costs = []
  for (let pages = 1; pages < ROWS / PAGE; pages++) {
    await shown(pages)
    const before = await work()
    await page.evaluate(() => {
      const form = document.querySelector('.page:last-child .lx-form')
      form.scrollTop = form.scrollHeight
    })
    await shown(pages + 1)
    costs.push((await work()) - before)
  }
  const mean = (list) => list.reduce((a, b) => a + b, 0) / list.length
  const [early, late] = [mean(costs.slice(0, 8)), mean(costs.slice(-8))]
  say('a page of rows added near the start of a list', early, 'ms')
  say(`a page of rows added at ${ROWS} rows`, late, 'ms')
  say('how much more it costs at the end', late / early, 'times', 1.5)

  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const frames = await page.evaluate(async () => {
    const form = document.querySelector('.page:last-child .lx-form')
    const times = []
    let last = performance.now()
    for (let frame = 0; frame < 180; frame++) {
      form.scrollTop -= 90
      const now = await new Promise(requestAnimationFrame)
      times.push(now - last)
      last = now
    }
    return times.slice(1).sort((a, b) => a - b)
  })
  say('scrolling it on a processor four times slower, a frame', mean(frames), 'ms')
  say('the slowest of twenty frames', frames[Math.floor(frames.length * 0.95)], 'ms', 34)
}

const page = await measureStart()
await signIn(page)
await measurePages(page)
await measureList()
await measureBill(context, address, say)
await browser.close()
await server.close()
if (failures.length) process.exitCode = 1
