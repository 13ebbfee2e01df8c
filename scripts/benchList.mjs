// Measures long lists: how long another page of rows takes, how smoothly they scroll, and how soon a tapped
// ware is counted.
import { withFastAndSlowProcessor, medianTimeUntilDrawn } from './benchTap.mjs'

/**
 * Both the faked responses and the number of pages that openList waits for are based on this size.
 * With 3000 rows it gives 100 pages.
 */
const PAGE = 30

const ware = (number) => ({
  id: number,
  name: `山泉矿泉水 ${number}`,
  code: `SP${number}`,
  clientprice: 2.5,
})

/** The data of one page in a list with this number of goods. Undefined for sources that do not list goods. */
function goodsPage({ servermethod, pageid, wareids }, rows) {
  // A lookup by ids is answered with a bare array in the order of the ids, without the page count
  // that a list gets.
  if (servermethod === 'warearray') return wareids.map(ware)
  if (!['basicList', 'warelist'].includes(servermethod)) return undefined
  // Pages count from 0 and wares from 1, so page 0 starts at ware 1 and page 1 at ware 31.
  const first = pageid * PAGE + 1
  // The last page can be shorter: with 500 rows, page 16 starts at ware 481 and holds 20. Past the
  // end the length is negative, which Array.from treats as 0.
  const detail = Array.from({ length: Math.min(PAGE, rows + 1 - first) }, (_, row) =>
    ware(first + row),
  )
  return { list: { detail, foot: { totalpage: Math.ceil(rows / PAGE) } } }
}

/** Opens a list of goods with data from this script. The client's pause of a second between two pages is left out. */
async function openList(context, address, { rows, scroller, param }) {
  const page = await context.newPage()
  // An init script runs before the page's own scripts, so it must be added before goto. It
  // shortens any timer of exactly 1000 ms, not just the one between pages.
  await page.addInitScript(() => {
    const later = window.setTimeout
    window.setTimeout = (run, time, ...values) => later(run, time === 1000 ? 0 : time, ...values)
  })
  const count = Math.ceil(rows / PAGE)
  await page.route('**/api', async (route) => {
    const { method, data } = route.request().postDataJSON()
    // Looks at the first component of the request. Its id is kept because the response has to be
    // filed under the same key.
    const [id, source] = Object.entries(data?.components ?? {})[0] ?? []
    const goods = method === 'getPageData' && goodsPage(source, rows)
    if (!goods) return route.continue()
    const result = { components: { [id]: { servermethod: source.servermethod, data: goods } } }
    return route.fulfill({ json: { error_code: 0, msg: '', result } })
  })
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.wxmnAutoLogin && !window.lxapp.userKnown)
  await openPage(page, param)

  const shown = (pages) =>
    page.waitForFunction(
      (many) => document.getElementsByClassName('lx-list-page').length === many,
      pages,
    )
  /** Scrolls down until all pages are loaded. */
  const loadAll = async (beforeEach = () => {}, afterEach = () => {}) => {
    // Opening the page loads the first page of rows, so 100 pages need 99 rounds. Each round ends
    // when the number of pages changes, and afterwards the list is scrolled to its end.
    for (let pages = 1; pages < count; pages++) {
      await shown(pages)
      await beforeEach()
      await page.evaluate(
        async ([name, pages]) => {
          const form = document.querySelector(`.page:last-child ${name}`)
          // Code in evaluate has no time limit of its own, so without this deadline a list that
          // stops loading would keep the loop running forever.
          const end = Date.now() + 30_000
          // Rows far from the screen do not have their final height yet, so one step may not reach the end.
          while (document.getElementsByClassName('lx-list-page').length === pages) {
            if (Date.now() > end) throw new Error('The next page was not requested.')
            form.scrollTop = form.scrollHeight
            await new Promise(requestAnimationFrame)
          }
        },
        [scroller, pages],
      )
      await afterEach()
    }
  }
  return { page, loadAll }
}

/**
 * The `void` keeps evaluate from waiting for the client, so callers must wait for the elements
 * they need.
 */
const openPage = (page, param) =>
  page.evaluate((opened) => void window.lxapp.openPage({ dyncMode: true, ...opened }), param)

/** Scrolls up through a list as fast as a thumb does, on a slow phone, and measures the frames. */
async function measureScrolling(page, scroller, report, what) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const { frames, gaps } = await page.evaluate(async (name) => {
    const form = document.querySelector(`.page:last-child ${name}`)
    const { left, top, width, height } = form.getBoundingClientRect()
    const frames = []
    let gaps = 0
    let last = performance.now()
    // Moves up to 180 × 90 = 16,200 pixels, starting from the end of the list where loadAll has
    // left it.
    for (let frame = 0; frame < 180; frame++) {
      form.scrollTop -= 90
      const now = await new Promise(requestAnimationFrame)
      frames.push(now - last)
      last = now
      const seen = document.elementFromPoint(left + width / 2, top + height / 2)
      // A hit on the page element itself or on the empty form counts as a gap, because only the
      // children of a page are goods.
      if (!seen?.closest('.lx-list-page > *')) gaps++
    }
    // The first interval starts at an arbitrary moment between two frames, so it is dropped and
    // 179 remain. They are sorted for the percentile below.
    return { frames: frames.slice(1).sort((a, b) => a - b), gaps }
  }, scroller)
  // The page is used for further measurements, which must not start with a slowed processor.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  report(`scrolling ${what}, processor four times slower, a frame`, mean(frames), 'ms')
  // Of 179 sorted frames this takes index 170, so eight are as slow or slower. At 60 frames a
  // second, 34 ms is about two frames.
  report('the slowest of twenty frames', frames[Math.floor(frames.length * 0.95)], 'ms', 34)
  report('frames without goods in the middle', gaps, '', 0)
}

const mean = (list) => list.reduce((a, b) => a + b, 0) / list.length

export async function measureList(context, address, report) {
  const rows = 3000
  const { page, loadAll } = await openList(context, address, {
    rows,
    scroller: '.lx-form',
    param: { page: 'basicList', basictype: 308 },
  })

  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable')
  // TaskDuration is a running total in seconds, so the cost of a page is the difference of two
  // readings. It counts the time the page is busy, not the time it waits for responses.
  const work = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration').value * 1000
  }
  const costs = []
  let before
  await loadAll(
    async () => (before = await work()),
    async () => costs.push((await work()) - before),
  )
  // Averages the first and last eight of 99 costs, so that one slow page hardly matters.
  const [early, late] = [mean(costs.slice(0, 8)), mean(costs.slice(-8))]
  report('a page of rows added near the start of a list', early, 'ms')
  report(`a page of rows added at ${rows} rows`, late, 'ms')
  // Compares the costs with each other, which depends less on the machine than a limit in
  // milliseconds. For example, 10 ms early and 15 ms late give 1.5, which still passes.
  report('how much more it costs at the end', late / early, 'times', 1.5)

  await measureScrolling(page, '.lx-form', report, `${rows} rows`)
}

export async function measureTaps(context, address, report) {
  const { page, loadAll } = await openList(context, address, {
    rows: 500,
    scroller: '.lx-form-scroll',
    param: { page: 'fastBill' },
  })
  await loadAll()
  // Counting is harder when many goods are selected already.
  await page.evaluate(() => {
    for (const picture of [...document.querySelectorAll('.pick-ware .lx-ware__picture')].slice(
      0,
      100,
    ))
      picture.click()
    document.querySelector('.page:last-child .lx-form-scroll').scrollTop = 0
  })
  const pictures = [1, 2, 3].map((row) => `.pick-ware:nth-child(${row}) .lx-ware__picture`)
  await withFastAndSlowProcessor(page, async (limit, processor) => {
    const counted = await medianTimeUntilDrawn(page, pictures, 'click')
    report(`a tapped ware counted among 500${processor}`, counted, 'ms', limit)
  })
  const count = await page.locator('.pick-buttons b').first().textContent()
  // Ignored taps would be drawn quickly too, so the count proves that they had an effect. The
  // negated comparison also fails for text that is not a number.
  if (!(Number(count) > 10)) throw new Error(`Taps were not counted: ${count}`)
}

/** Measures the goods list and a full cart in the customer app. */
export async function measureShop(context, address, report) {
  const scroller = '.lx-list-scroll'
  const { page, loadAll } = await openList(context, `${address}?app_id=101&tenant_app_id=57`, {
    rows: 1000,
    scroller,
    param: { page: 'search' },
  })
  await loadAll()
  await measureScrolling(page, scroller, report, "1000 of the customers' goods")

  await page.evaluate(() => {
    const prop = { quantity: 1, price: 2.5 }
    // The ids 1 to 200 are among those that goodsPage serves for this list.
    const picked = Array.from({ length: 200 }, (_, place) => ({ ware: { id: place + 1 }, prop }))
    window.lxapp.cart.set(picked)
  })
  await openPage(page, { page: 'cartView' })
  const steps = [1, 2, 3].map((row) => `.cart-view section:nth-child(${row}) [aria-label="增加"]`)
  // The measurement looks up its elements without waiting, so the last of the three must exist
  // before it starts.
  await page.locator(steps[2]).waitFor()
  await withFastAndSlowProcessor(page, async (limit, processor) => {
    const counted = await medianTimeUntilDrawn(page, steps, 'click')
    report(`a tapped + in a cart of 200 goods${processor}`, counted, 'ms', limit)
  })
  const count = await page.locator('.cart-view [aria-label="数量"]').first().textContent()
  // The first row is pressed in 6 of 16 attempts, at both speeds. If each tap adds one, its
  // quantity rises from 1 to 13, while taps counted at one speed only would give 7.
  if (!(Number(count) > 10)) throw new Error(`Taps were not counted: ${count}`)
}
