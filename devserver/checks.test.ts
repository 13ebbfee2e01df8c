// @vitest-environment node
import { beforeAll, expect, test } from 'vitest'
import * as c from '@/core/constants'
import type { Basic, CheckBatch, CheckListRow, StockRow } from '@/server/contract'
import { handle } from './handle'
import { draw, sumMovesBy, movesAt, post, startOfToday, type SketchLine } from './ledger'
import { staff } from './seed/staff'
import type { Company, World } from './world'
import { createWorld } from './worlds'

/**
 * Shared by all tests below. Each of them creates its own wares, because finishing a check posts
 * bills that change the stock for good.
 */
let world: World
let company: Company
let token: string
let store: number
let shelf: number

const ask = (method: string, data: unknown) =>
  JSON.parse(handle(world, { method, data, token }).body)
const source = (servermethod: string, param: object) =>
  ask('getPageData', { components: { c1: { servermethod, ...param } } }).result.components.c1.data

beforeAll(() => {
  world = createWorld()
  company = world.companies[0]
  const login = { method: 'login', name: '13900139000@7', password: '123456', app_id: 23 }
  token = JSON.parse(handle(world, login).body).result.token
  // The third store is the one that a later test expects under the name 城西分仓. It needs at least
  // one position, which serves as the shelf.
  store = company.records[c.KVS_BASICTYPE_STOCK][2].id
  shelf = company.records[c.KVS_BASICTYPE_POSITION].find(({ stock_id }) => stock_id === store)!.id
})

const red = { prop_value_id: '1', prop_value_name: '红', barcode: 'R1' }
const blue = { prop_value_id: '2', prop_value_name: '蓝', barcode: 'B1' }

/** Creates a ware that costs 7, with this stock in the store. */
function newWare(held: Held[]): Basic {
  // A ware gets batches or SKUs only if some line of its stock mentions them, so simple cases test
  // simple wares.
  const isIn = (field: keyof Held) => (held.some((line) => field in line) ? 1 : 0)
  const batches = { uselifeactive: isIn('batch') }
  const skus = isIn('sku') ? { useprop: 1, sku: [red, blue] } : {}
  const record = { basictype: 308, name: '新茶', unitname: '盒', buyprice: 7 }
  const { basicid } = ask('saveBasic', record).result
  const ware = company.records[c.KVS_BASICTYPE_WARE].find(({ id }) => id === basicid)!
  // Writes these settings straight into the stored record, before any stock is posted for it.
  Object.assign(ware, batches, skus)
  const goods = held.map(({ quantity, on = 0, sku, batch = '' }): SketchLine => {
    // The letter of the batch also sets its expiry date: A gives 65 and B gives 66, so A expires
    // first. Without a batch, `charCodeAt` returns `NaN`, which becomes 0.
    const expiredate = batch.charCodeAt(0) || 0
    const known = { batch_id: '', blocknumber: batch, productdate: 0, expiredate }
    return { ware, quantity, price: 7, sku, batch: known, more: { position_in_id: on && shelf } }
  })
  const head = { billtype: c.KVS_BILLTYPE_GET, createtime: startOfToday(), creator: staff.li }
  // Posts a gain directly in the ledger to create the opening stock without a request. The ids
  // come from the counter of the world, so they stay unique among its bills.
  post(
    company,
    draw(company, { ...head, to: store, goods }, () => world.nextId++),
  )
  return ware
}

interface Held {
  quantity: number
  /** Whether the goods are on the shelf (a position in the store). */
  on?: 1
  sku?: string
  batch?: string
}

/**
 * Quantities can be text, as typed into a form, and an empty one means that the row was not
 * counted.
 */
interface Counted extends Omit<Held, 'quantity' | 'batch'> {
  quantity: number | string
  batch?: CheckBatch[]
}

const packetOf = (ware: Basic, counted: Counted[], number: string) => ({
  ...{ billid: 0, number, billtype: c.KVS_BILLTYPE_CHECK, billstate: 2, stock_id: store },
  detail: counted.map(({ quantity, on = 0, sku = '', batch = [] }) => ({
    ...{ ware_id: ware.id, ware, prop_value_id: sku, stock_id: store, position_id: on && shelf },
    ...{ quantity, batch, stock_quantity: 0, stock_batch: [] },
  })),
})

/** The stock of a ware as text, like "shelf 5". */
const heldOf = ({ id: ware_id }: Basic) =>
  sumMovesBy(movesAt(company, { ware_id }), 'position_id', 'prop_value_id', 'batch_id')
    .filter(({ quantity }) => quantity)
    .map(({ position_id, prop_value_id, quantity, row }) =>
      [position_id && 'shelf', prop_value_id, row.blocknumber, quantity].filter(Boolean).join(' '),
    )
    .sort()

const A = (quantity: number | string) => ({ blocknumber: 'A', quantity })

// A quantity of 0 means that nothing is left. A row without a position covers the whole store,
// unless the shelf has its own row: 4 and 6 counted as 5 leave 5 on the shelf, as the other 4 go
// first. Counting only the shelf leaves the rest alone. If batches are counted, one that is not
// listed is lost: A rises from 5 to 6 and B loses 5. For a total of 7 without batches, the missing
// 3 come from A, which expires first.
test.each([
  ['less than booked', [{ quantity: 10 }], [{ quantity: 8 }], ['8'], { lost: 2 }],
  [
    'more than booked, typed as text',
    [{ quantity: 10 }],
    [{ quantity: '12.5' }],
    ['12.5'],
    { found: 2.5 },
  ],
  ['exactly as booked', [{ quantity: 10 }], [{ quantity: 10 }], ['10'], {}],
  ['nothing left', [{ quantity: 10 }], [{ quantity: 0 }], [], { lost: 10 }],
  ['a row without a quantity', [{ quantity: 10 }], [{ quantity: '' }], ['10'], {}],
  [
    'the whole store in one row, with some goods on the shelf',
    [{ quantity: 4 }, { quantity: 6, on: 1 }],
    [{ quantity: 5 }],
    ['shelf 5'],
    { lost: 5 },
  ],
  [
    'the shelf and the rest of the store in two rows',
    [{ quantity: 4 }, { quantity: 6, on: 1 }],
    [{ quantity: 5 }, { quantity: 5, on: 1 }],
    ['5', 'shelf 5'],
    { lost: 1, found: 1 },
  ],
  [
    'the shelf only',
    [{ quantity: 4 }, { quantity: 6, on: 1 }],
    [{ quantity: 7, on: 1 }],
    ['4', 'shelf 7'],
    { found: 1 },
  ],
  [
    'one SKU of two',
    [
      { quantity: 3, sku: '1' },
      { quantity: 2, sku: '2' },
    ],
    [{ quantity: 1, sku: '1' }],
    ['1 1', '2 2'],
    { lost: 2 },
  ],
  [
    'one of two batches, while the other one is missing',
    [
      { quantity: 5, batch: 'A' },
      { quantity: 5, batch: 'B' },
    ],
    [{ quantity: 6, batch: [A(6)] }],
    ['A 6'],
    { lost: 5, found: 1 },
  ],
  [
    'a total without batches: the batch that expires first is reduced',
    [
      { quantity: 5, batch: 'B' },
      { quantity: 5, batch: 'A' },
    ],
    [{ quantity: 7 }],
    ['A 2', 'B 5'],
    { lost: 3 },
  ],
  [
    'a batch that was not in the books',
    [{ quantity: 5, batch: 'B' }],
    [{ quantity: 7, batch: [A('2'), { blocknumber: 'B', quantity: 5 }] }],
    ['A 2', 'B 5'],
    { found: 2 },
  ],
] as [string, Held[], Counted[], string[], { lost?: number; found?: number }][])(
  'finishing a stock check corrects the stock: %s',
  (name, held, counted, left, { lost, found }) => {
    const ware = newWare(held)
    const { bill_id: billid } = ask('kvsaSaveCheck', packetOf(ware, counted, name)).result
    // Saving alone must not correct the stock yet, so there are still as many places with stock as
    // before.
    expect(heldOf(ware).length).toBe(held.length)
    expect(ask('kvsaOverCheck', { billid })).toMatchObject({ error_code: 0 })
    expect(heldOf(ware)).toEqual(left)

    // The name of the case was used as the number of the check, so searching for it finds this
    // check.
    const [check] = source('checkList', { searchstr: name }).list.detail as CheckListRow[]
    const made = check.result!.map(({ id }) => company.bills.find((bill) => bill.id === id)!)
    // Losses and gains go to separate bills, in this order, valued at the cost of 7. The array
    // must match in length, so after the filter it also proves that no bill is made for a side
    // without a difference.
    expect(made).toMatchObject(
      [
        { billtype: c.KVS_BILLTYPE_LOSE, warequantity: lost, waresumto: 7 * (lost ?? 0) },
        { billtype: c.KVS_BILLTYPE_GET, warequantity: found, waresumto: 7 * (found ?? 0) },
      ].filter(({ warequantity }) => warequantity),
    )
  },
)

test('an open check shows the current stock, and it can be finished only once', () => {
  const ware = newWare([{ quantity: 10 }])
  const packet = packetOf(ware, [{ quantity: 3 }], 'PD-1')
  const { bill_id: billid } = ask('kvsaSaveCheck', packet).result
  // The packet still has the `billid` 0, so it counts as a new check whose number is taken.
  expect(ask('kvsaSaveCheck', packet).msg).toBe('单据编号已存在，请更换！')
  const edit = () => ask('getCheckEdit', { billtype: 16001, billid, loadquantity: 1 }).result.bill
  // The packet claimed a stock of 0, but the answer has 10, so the server uses its own books.
  expect(edit()).toMatchObject({ stock: { name: '城西分仓' }, detail: [{ stock_quantity: 10 }] })

  // What the form gets from `getCheckEdit` must be accepted when it is sent back.
  expect(ask('kvsaSaveCheck', { ...packet, ...edit(), billid }).result.bill_id).toBe(billid)
  ask('kvsaOverCheck', { billid })
  expect(ask('kvsaOverCheck', { billid }).msg).toBe('单据已审核，不能修改！')
  expect(ask('kvsaSaveCheck', { ...packet, billid }).msg).toBe('单据已审核，不能修改！')
  // The stock is 3 by now, but a finished check keeps the 10 that were booked when it was
  // finished.
  expect(edit()).toMatchObject({ billstate: 1002, detail: [{ stock_quantity: 10, quantity: 3 }] })
})

test('goods in a check cannot be deleted, and deleted goods cannot be counted', () => {
  const { basicid } = ask('saveBasic', { basictype: 308, name: '新茶' }).result
  const ware = company.records[c.KVS_BASICTYPE_WARE].find(({ id }) => id === basicid)!
  const { bill_id: billid } = ask('kvsaSaveCheck', packetOf(ware, [{ quantity: 3 }], 'PD-2')).result
  expect(ask('deleteBasic', { basictype: 308, basicid }).msg).toContain('不能删除')
  expect(ask('getCheckEdit', { billtype: 16001, billid }).result.bill.detail).toHaveLength(1)

  const { basicid: gone } = ask('saveBasic', { basictype: 308, name: '旧茶' }).result
  ask('deleteBasic', { basictype: 308, basicid: gone })
  // Only the id is that of the deleted ware, and the rest is copied from one that still exists.
  // The refusal must therefore come from the id.
  const late = packetOf({ ...ware, id: gone }, [{ quantity: 3 }], 'PD-3')
  expect(ask('kvsaSaveCheck', late).msg).toBe('记录不存在！')
})

test('the list to count from has a row for each position, and also goods without stock', () => {
  const ware = newWare([{ quantity: 4 }, { quantity: 6, on: 1 }])
  const rows = (stock_id: number): StockRow[] =>
    source('stockcheck', { stock_id, searchstr: '新茶', pagesize: 100 }).list.detail
  // The search also finds wares that other tests created under the same name, so the rows are
  // narrowed down to this ware.
  const quantities = (stock_id: number) =>
    rows(stock_id)
      .filter((row) => row.ware_id === ware.id)
      .map(({ quantity }) => quantity)
  expect(quantities(store)).toEqual([4, 6])
  expect(quantities(company.records[c.KVS_BASICTYPE_STOCK][0].id)).toEqual([0])
  // Store 0 stands for all stores. Those without this ware add no row of 0 here, unlike when such
  // a store is asked for alone.
  expect(quantities(0)).toEqual([4, 6])
})
