// How long lists fare: what a further page costs, how they scroll, how soon a tapped ware is counted.
import { atBothSpeeds, untilDrawn } from './benchTap.mjs'

const PAGE = 30

/** Opens a list of goods that is answered here; its pages follow each other without the pause that people get. */
async function openList(context, address, { source: wanted, rows, scroller, param }) {
  const page = await context.newPage()
  await page.addInitScript(() => {
    const later = window.setTimeout
    window.setTimeout = (run, time, ...values) => later(run, time === 1000 ? 0 : time, ...values)
  })
  const count = Math.ceil(rows / PAGE)
  await page.route('**/api', async (route) => {
    const { method, data } = route.request().postDataJSON()
    const [id, source] = Object.entries(data?.components ?? {})[0] ?? []
    if (method !== 'getPageData' || source.servermethod !== wanted) return route.continue()
    const first = source.pageid * PAGE + 1
    const detail = Array.from({ length: Math.min(PAGE, rows + 1 - first) }, (_, row) => {
      const number = first + row
      return { id: number, name: `山泉矿泉水 ${number}`, code: `SP${number}`, clientprice: 2.5 }
    })
    const list = { detail, foot: { totalpage: count } }
    const result = { components: { [id]: { servermethod: source.servermethod, data: { list } } } }
    return route.fulfill({ json: { error_code: 0, msg: '', result } })
  })
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.isLogin)
  await page.evaluate((opened) => void window.lxapp.openPage({ dyncMode: true, ...opened }), param)

  const shown = (pages) =>
    page.waitForFunction(
      (many) => document.getElementsByClassName('lx-list-page').length === many,
      pages,
    )
  /** Scrolls to the end, until all pages have come. */
  const loadAll = async (beforeEach = () => {}, afterEach = () => {}) => {
    for (let pages = 1; pages < count; pages++) {
      await shown(pages)
      await beforeEach()
      await page.evaluate((name) => {
        const form = document.querySelector(`.page:last-child ${name}`)
        form.scrollTop = form.scrollHeight
      }, scroller)
      await shown(pages + 1)
      await afterEach()
    }
  }
  return { page, loadAll }
}

export async function measureList(context, address, say) {
  const rows = 3000
  const { page, loadAll } = await openList(context, address, {
    source: 'basicList',
    rows,
    scroller: '.lx-form',
    param: { page: 'basicList', basictype: 308 },
  })

  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable')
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
  const mean = (list) => list.reduce((a, b) => a + b, 0) / list.length
  const [early, late] = [mean(costs.slice(0, 8)), mean(costs.slice(-8))]
  say('a page of rows added near the start of a list', early, 'ms')
  say(`a page of rows added at ${rows} rows`, late, 'ms')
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

export async function measureTaps(context, address, say) {
  const { page, loadAll } = await openList(context, address, {
    source: 'warelist',
    rows: 500,
    scroller: '.lx-form-scroll',
    param: { page: 'fastBill' },
  })
  await loadAll()
  // A full collection is the harder case.
  await page.evaluate(() => {
    for (const picture of [...document.querySelectorAll('.pick-ware .lx-ware__picture')].slice(
      0,
      100,
    ))
      picture.click()
    document.querySelector('.page:last-child .lx-form-scroll').scrollTop = 0
  })
  const pictures = [1, 2, 3].map((row) => `.pick-ware:nth-child(${row}) .lx-ware__picture`)
  await atBothSpeeds(page, async (limit, processor) => {
    const counted = await untilDrawn(page, pictures, 'click')
    say(`a tapped ware counted among 500${processor}`, counted, 'ms', limit)
  })
  const count = await page.locator('.pick-buttons b').first().textContent()
  if (!(Number(count) > 10)) throw new Error(`Taps were not counted: ${count}`)
}
