/*
 * Checks the figures that the report functions add to the server's rows and totals. One table
 * holds all cases: each names an exported function, the parameters, the server's answer and the
 * fields expected afterwards. A single test body feeds the answer to the fake `sendQuery`, calls
 * the function by its name and compares the result.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sendQuery } from '@/core/request'
import type { Report, ReportParam } from './contract'
import * as server from './reports'

vi.mock('@/core/request', () => ({ sendQuery: vi.fn(), sendCommand: vi.fn() }))
// Clears the recorded calls as well as the answer, so the final check of each case sees only its
// own request.
beforeEach(() => vi.mocked(sendQuery).mockReset())

/**
 * `method` must be the name of an export of `./reports`, so a misspelt name fails to compile.
 */
type Case = [
  title: string,
  method: keyof typeof server,
  param: ReportParam,
  response: Report,
  expected: Report,
]

/**
 * The exports have different types, so TypeScript could not call one picked by a variable name.
 * This view gives them one common signature.
 */
const asServer = server as unknown as Record<string, (param: ReportParam) => Promise<Report>>

// In the case of two stores, 2.254 is rounded to 2.25 before it is added to 1.5, which gives 3.75.
// The stock balance goes from 10 + 5 = 15 pieces worth 160, or 10.67 each, to 0 pieces, where the
// price is 0. For sales by goods, the total profit is 180 - 60 = 120, so a profit of 30 is 25%. In
// orders, the return turns into -4 while the total keeps its sign.
test.each<Case>([
  [
    'stock rows get a price per piece',
    'getStockWare',
    {},
    {
      detail: [
        { quantity: '3', sumto: 10, ware: { unitname: '瓶' } },
        { quantity: 0, sumto: 10 },
      ],
    },
    { detail: [{ quantity: 3, unitquantity: '3.00瓶', price: 3.33 }, { price: 0 }] },
  ],
  [
    'stock to count has no counted quantity yet',
    'getStockCheck',
    {},
    { detail: [{ quantity: 3, sumto: 9, check_quantity: 7, check_detail: [1] }] },
    { detail: [{ price: 3, check_quantity: '', check_detail: [] }] },
  ],
  [
    'totals of two stores: each value is rounded, a missing one is 0',
    'getStockDist',
    { stock_ids: [1, 2] },
    { detail: [{ quantity0: 1.5, sumto0: 10, quantity1: 2.254 }] },
    { detail: [{ quantity: 3.75, sumto: 10 }] },
  ],
  [
    'without a list of stores the totals stay unchanged',
    'getStockDist',
    {},
    { detail: [{ quantity: 4 }] },
    { detail: [{ quantity: 4 }] },
  ],
  [
    'stock changes of a store are added up',
    'getChangeDist',
    { stock_ids: [1] },
    { detail: [{ initq0: 5, inits0: 50, inq0: 2, outs0: 7.004, nowq0: 6 }] },
    { detail: [{ initq: 5, inits: 50, inq: 2, ins: 0, outs: 7, nowq: 6 }] },
  ],
  [
    'the balance of stock continues from the previous page',
    'getStockWareDetail',
    {},
    {
      init: { pagequantity: 10, pagesumto: 100 },
      detail: [
        { quantity: 5, costsumto: 60 },
        { quantity: -15, costsumto: -160 },
      ],
    },
    {
      detail: [
        { leftquantity: 15, leftsumto: 160, leftprice: 10.67 },
        { leftquantity: 0, leftsumto: 0, leftprice: 0 },
      ],
    },
  ],
  [
    'the balance of an account in goods starts with its opening values',
    'getAccountDetail',
    {},
    { init: { quantity: 1, sumto: 2 }, detail: [{ quantity: 1, costsumto: 2 }] },
    { detail: [{ leftquantity: 2, leftsumto: 4, leftprice: 2 }] },
  ],
  [
    'the balance of an account starts at 0 without an opening value',
    'getClientAccountDetail',
    {},
    { detail: [{ sumto: 5 }, { sumto: '-7.5' }] },
    { detail: [{ leftsumto: 5 }, { leftsumto: -2.5 }] },
  ],
  [
    "the balance of a customer's account may start with a number sent as text",
    'customerVerify',
    {},
    { init: { pagesumto: '100.50' }, detail: [{ billtype: 15004, addsumto: 50, decsumto: 20 }] },
    { detail: [{ leftsumto: 130.5, billtypename: '销售单' }] },
  ],
  [
    'totals of accounts are added up from the rows',
    'getAccountDataList',
    {},
    {
      detail: [
        { initsumto: 10, addsumto: 5, decsumto: 3, balancesumto: 12 },
        { addsumto: 2, balancesumto: 2 },
      ],
      foot: { initsumto: 99 },
    },
    { foot: { initsumto: 10, addsumto: 7, decsumto: 3, balancesumto: 14 } },
  ],
  [
    'in orders only returns are negative',
    'getManageDetail',
    { querytype: 'order' },
    {
      detail: [
        { billtype: 10002, quantity: 4 },
        { billtype: 10001, quantity: 4, discountsumto: 10 },
      ],
      foot: { quantity: 4 },
    },
    { detail: [{ quantity: -4 }, { quantity: 4, discountprice: 2.5 }], foot: { quantity: 4 } },
  ],
  [
    'sales by goods get positive figures, prices, profit and shares',
    'getManageList',
    { querytype: 'sale', basictype: 308 },
    {
      detail: [
        {
          quantity: -4,
          sumto: -100,
          discountsumto: -90,
          costsumto: -60,
          taxsumto: -95,
          unitname: '件',
        },
      ],
      foot: { discountsumto: -180, costsumto: -60 },
    },
    {
      detail: [
        {
          ...{ quantity: 4, unitquantity: '4.00件', gainsumto: 30 },
          ...{ price: 25, discountprice: 22.5, costprice: 15, taxprice: 23.75 },
          ...{ gainsumtoper: 25, discountsumtoper: 50 },
        },
      ],
      foot: { gainsumto: 120 },
    },
  ],
])('%s', async (_, method, param, response, expected) => {
  vi.mocked(sendQuery).mockResolvedValue(response)
  // Only the listed fields are compared, so a case can leave out figures that it is not about.
  // Arrays must still have the same length, so every row needs an entry, even a short one.
  expect(await asServer[method](param)).toMatchObject(expected)
  // Holds because each function is exported under the very name of its server method. A method
  // tested here under a different export name would fail.
  expect(sendQuery).toHaveBeenCalledWith(method, param)
})
