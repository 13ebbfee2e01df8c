// Measures how long a bill with many rows takes to open, to show a typed digit and to delete a row.
import { withFastAndSlowProcessor, medianTimeUntilDrawn } from './benchTap.mjs'

const LATENCY = 50

const wait = (time) => new Promise((resolve) => setTimeout(resolve, time))

/** A draft of a sale with this number of rows, each for another ware. */
const draftBill = (rows) => ({
  bill: {
    id: 1,
    billtype: 15004,
    billstate: 2,
    number: 'XS1',
    createtime: Date.now() / 1000,
    detail: Array.from({ length: rows }, (_, row) => ({
      id: row + 1,
      orientation: 1002,
      ware_id: 900000 + row,
      unitrate: 1,
      quantity: 3,
      price: 10,
      sumto: 30,
      discount: 100,
      discountprice: 10,
      discountsumto: 30,
      taxprice: 10,
      taxsumto: 30,
    })),
  },
  plug: { ACCOUNT_CASH_ID: 1 },
})

/** Responds to requests for the bill and its goods, as slowly as a mobile network. */
async function respond(route, rows) {
  const { method, data } = route.request().postDataJSON()
  const id = data?.searchstr
  const result = {
    getBillEdit: () => draftBill(rows),
    searchBasic: () => ({
      basic: { id, name: `山泉矿泉水 ${id}`, code: `SP${id}`, unitname: '瓶' },
    }),
  }[method]
  if (!result) return route.continue()
  await wait(LATENCY)
  return route.fulfill({ json: { error_code: 0, msg: '', result: result() } })
}

async function openBill(context, address, rows) {
  const page = await context.newPage()
  await page.route('**/api', (route) => respond(route, rows))
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.isLogin)
  const start = performance.now()
  await page.evaluate(
    () =>
      void window.lxapp.openPage({ page: 'billSale', dyncMode: true, billtype: 15004, billid: 1 }),
  )
  await page.waitForFunction(
    (count) => document.getElementsByClassName('goods-line').length === count,
    rows,
  )
  return { page, taken: performance.now() - start }
}

export async function measureBill(context, address, report) {
  const first = await openBill(context, address, 300)
  report('a bill of 300 goods until it is open', first.taken, 'ms', 4000)
  await first.page.close()

  const { page } = await openBill(context, address, 500)
  await withFastAndSlowProcessor(page, async (limit, processor) => {
    await page.locator('.goods-line .figure-cell').first().click()
    const keys = ['[data-key="7"]', '[data-key="delete"]']
    const typed = await medianTimeUntilDrawn(page, keys, 'pointerdown')
    report(`a typed key on a bill of 500 rows${processor}`, typed, 'ms', limit)
    const deleted = await medianTimeUntilDrawn(page, ['.goods-line__delete'], 'click')
    report(`a deleted row${processor}`, deleted, 'ms', limit)
  })
}
