// @vitest-environment node
import { beforeAll, expect, test } from 'vitest'
import * as c from '@/core/constants'
import type {
  AccountBalanceRow,
  BalanceSums,
  ListData,
  ManageCenterData,
  StatRow,
  StatSums,
  StockSums,
  StockWareRow,
} from '@/server/contract'
import { handle } from './handle'
import { DAY, draw, money, post, startOfToday, type BillSketch } from './ledger'
import { staff } from './seed/staff'
import type { Company, World } from './world'
import { createWorld } from './worlds'

/**
 * Built once for all tests here, and one of them posts bills. Tests therefore compare figures with
 * each other or before and after, not with fixed totals.
 */
let world: World
/**
 * Part of the world that `send` asks, so a bill posted to it directly shows up in the next answer.
 */
let company: Company
let token: string

const send = (method: string, data: unknown) =>
  JSON.parse(handle(world, { method, data, token }).body).result
/**
 * Asks for one component with up to 1000 rows, so that a list normally fits on one page. `param`
 * comes last and can set a smaller `pagesize`.
 */
const source = <Data>(servermethod: string, param: object): Data =>
  send('getPageData', { components: { c1: { servermethod, pagesize: 1000, ...param } } }).components
    .c1.data

beforeAll(() => {
  world = createWorld()
  company = world.companies[0]
  const login = { method: 'login', name: '13900139000', password: '123456', app_id: 23 }
  token = JSON.parse(handle(world, login).body).result.token
})

const today = startOfToday()
/**
 * Whole days up to the last moment of today. 0 is today alone, 1 adds yesterday, and -1 starts
 * tomorrow, after its own end, so that it contains nothing.
 */
const lastDays = (days: number) => ({ startdate: today - days * DAY, enddate: today + DAY - 1 })
const sales = (param: object) =>
  source<ListData<StatRow, StatSums>>('salelist', { querytype: 'sale', ...param }).list
/**
 * The tests compare with `toBe`, which is exact, so the total goes through `money` after adding.
 */
const sum = <Row>(rows: Row[], of: (row: Row) => number) =>
  money(rows.reduce((total, row) => total + of(row), 0))

test.each([
  ['customers', c.KVS_BASICTYPE_CUSTOMER, 0],
  ['areas', c.KVS_BASICTYPE_AREA, 1],
  ['staff', c.KVS_BASICTYPE_PERSON, 7],
  ['departments', c.KVS_BASICTYPE_BRANCH, 7],
  ['goods', c.KVS_BASICTYPE_WARE, 30],
  ['stores', c.KVS_BASICTYPE_STOCK, 30],
  ['positions', c.KVS_BASICTYPE_POSITION, 30],
])('the total of sales by %s matches the overview', (_, basictype, days) => {
  const { detail, foot } = sales({ basictype, ...lastDays(days) })
  const { sale } = source<ManageCenterData>('managecenter', lastDays(days))
  // If nothing had been sold, the comparisons below would prove little.
  expect(sale!.sumto).toBeGreaterThan(0)
  // The overview counts sales as positive, the statistics as negative, hence the changed signs.
  expect(foot).toMatchObject({ quantity: -sale!.quantity, discountsumto: -sale!.sumto })
  expect(sum(detail, (row) => row.discountsumto)).toBe(foot.discountsumto)
  // Each record may have only one row; a second one would mean that its sales were not grouped.
  expect(new Set(detail.map(({ id }) => id)).size).toBe(detail.length)
})

test('the figures in the head of the overview are for whole days', () => {
  // The range asked for is today only, yet the head must still include yesterday and the seven
  // days before today.
  const {
    today: now,
    yesterday,
    day7,
  } = source<ManageCenterData>('managecenter', {
    needhead: true,
    ...lastDays(0),
  })
  const { sale } = source<ManageCenterData>('managecenter', lastDays(1))
  // `lastDays(1)` covers exactly yesterday and today.
  expect(money(now!.sumto + yesterday!.sumto)).toBe(sale!.sumto)
  expect(day7).toEqual({ sumto: source<ManageCenterData>('managecenter', lastDays(7)).sale!.sumto })
})

test('in sales statistics, sold goods are negative and returned goods positive', () => {
  const ware = company.records[c.KVS_BASICTYPE_WARE].find(({ useprop }) => !useprop)!
  const [store] = company.records[c.KVS_BASICTYPE_STOCK]
  const [client] = company.records[c.KVS_BASICTYPE_CLIENT]
  // The world already has sales, so only the difference to this state is checked.
  const before = sales({ basictype: c.KVS_BASICTYPE_WARE, ware_id: ware.id, ...lastDays(0) }).foot
  // Posts a bill past the request handler. At price 10, discount 90 and tax rate 10, one piece
  // gives 10, then 9 after discount, 0.9 tax and 9.9 in all.
  const enter = (sketch: Pick<BillSketch, 'billtype' | 'from' | 'to'>, quantity: number) => {
    const goods = [{ ware, quantity, price: 10, discount: 90, taxrate: 10 }]
    // The last moment of today, which still has to fall within `lastDays(0)`.
    const head = { client_id: client.id, createtime: today + DAY - 1, creator: staff.li }
    post(
      company,
      draw(company, { ...head, ...sketch, goods }, () => world.nextId++),
    )
  }
  // A sale takes goods out of a store and a return brings them in, hence `from` here and `to`
  // below.
  enter({ billtype: c.KVS_BILLTYPE_SALE, from: store.id }, 3)
  enter({ billtype: c.KVS_BILLTYPE_SALE_BACK, to: store.id }, 1)

  const after = sales({ basictype: c.KVS_BASICTYPE_WARE, ware_id: ware.id, ...lastDays(0) }).foot
  const added = (name: keyof StatSums) => money(after[name] - before[name])
  // 3 sold and 1 returned: -3 + 1 = -2 pieces, so -20 before discount, -18 after it, -1.8 tax and
  // -19.8 with tax.
  expect(added('quantity')).toBe(-2)
  expect(added('sumto')).toBe(-20)
  expect(added('discountsumto')).toBe(-18)
  expect(added('taxation')).toBe(-1.8)
  expect(added('taxsumto')).toBe(-19.8)
})

test('`showall` also lists records without sales', () => {
  // A range that starts after its end, so no sale can fall into it.
  const param = { basictype: c.KVS_BASICTYPE_AREA, ...lastDays(-1) }
  expect(sales(param).detail).toEqual([])
  const areas = sales({ ...param, showall: 1 }).detail
  expect(areas).toHaveLength(company.records[c.KVS_BASICTYPE_AREA].length)
  expect(areas[0]).toMatchObject({ quantity: 0, discountsumto: 0 })
})

test('debts are listed by kind of partner, the largest first, with the totals of all pages', () => {
  const debts = (param: object) =>
    source<ListData<AccountBalanceRow, BalanceSums>>('receivelist', param).list
  const { detail, foot } = debts({ clienttypes: [c.CLIENT_TYPE_PROVIDER], pagesize: 5 })
  const all = debts({ clienttypes: [c.CLIENT_TYPE_PROVIDER] })
  expect(detail).toEqual(all.detail.slice(0, 5))
  expect(detail[0].payablesumto).toBeGreaterThan(detail[1].payablesumto)
  // The page has 5 rows, but its foot must cover the rows of all pages.
  expect(foot.payablesumto).toBe(sum(all.detail, (row) => row.payablesumto))
  const found = debts({ clienttypes: [c.CLIENT_TYPE_PROVIDER], searchstr: detail[1].code })
  // The totals follow the search: with one supplier found, the foot equals that supplier's debt.
  expect(found.foot.payablesumto).toBe(detail[1].payablesumto)
  // The same code among customers finds nothing, which gives zeros and no pages rather than an
  // error.
  const customer = debts({ clienttypes: [c.CLIENT_TYPE_CUSTOMER], searchstr: detail[1].code })
  expect(customer).toMatchObject({ detail: [], foot: { totalpage: 0, payablesumto: 0 } })
})

// Code 0 means that the clerk gets the data, -1 that the request is refused. Stock and the
// overview are open to clerks; statistics and debts are not.
test.each([
  ['managecenter', {}, 0],
  ['stockware', {}, 0],
  ['salelist', { querytype: 'sale' }, -1],
  ['buylist', { querytype: 'buy' }, -1],
  ['receivelist', { clienttypes: [c.CLIENT_TYPE_CUSTOMER] }, -1],
  ['receivelist', { clienttypes: [c.CLIENT_TYPE_PROVIDER] }, -1],
])('a clerk who requests %s with %o gets the error code %i', (servermethod, param, code) => {
  const login = { method: 'login', name: '13700137000', password: '123456', app_id: 23 }
  // Hides the outer `token`, so the other tests stay signed in as before.
  const { token } = JSON.parse(handle(world, login).body).result
  const data = { components: { c1: { servermethod, ...param } } }
  const { error_code } = JSON.parse(handle(world, { method: 'getPageData', data, token }).body)
  expect(error_code).toBe(code)
})

test('the total stock is the same by ware, SKU, batch and store, and on the home page', () => {
  const stock = (param: object) =>
    source<ListData<StockWareRow, StockSums>>('stockware', { stock_id: 0, ...param }).list
  const { stockcenter } = send('getParams', ['stockcenter'])
  const { detail, foot } = stock({})
  expect(foot).toMatchObject(stockcenter)
  // Splitting by SKU or batch gives more rows, but must neither lose nor double any stock.
  for (const more of [{ showsku: 1 }, { showbatch: 1 }]) {
    const finer = stock(more)
    expect(finer.foot).toMatchObject(stockcenter)
    expect(finer.detail.length).toBeGreaterThan(detail.length)
  }
  const stores = company.records[c.KVS_BASICTYPE_STOCK].map(
    ({ id }) => stock({ stock_id: id }).foot,
  )
  expect(sum(stores, ({ quantity }) => quantity)).toBe(stockcenter.quantity)

  // Lists one store with `showall`, which adds wares it has none of; `showstop` adds the stopped
  // ones as well.
  const missing = (showstop: number) =>
    stock({ stock_id: company.records[c.KVS_BASICTYPE_STOCK][3].id, showall: 1, showstop }).detail
  expect(missing(0).length).toBeGreaterThan(100)
  expect(missing(1).length).toBeGreaterThan(missing(0).length)
})
