/*
 * Checks what `getPageData` does to a response after it arrives: completing the data of known
 * sources and dropping components whose record is missing. The network layer is replaced by fakes,
 * so each test supplies the server's answer itself. Most tests go through `adjusted`, which wraps
 * the data in a single component `c1` and returns it after completion.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sendQuery } from '@/core/request'
import { getPageData } from './pageData'

// Vitest moves this call above the imports, so `./pageData` is loaded with the fakes already in
// place.
vi.mock('@/core/request', () => ({
  sendQuery: vi.fn(),
  sendCommand: vi.fn(),
}))
beforeEach(() => vi.mocked(sendQuery).mockReset())

/**
 * The request names no components, so `getPageData` falls back to an empty `param`. That is enough
 * for the sources used with this helper, as none of them has a check for a missing record.
 */
async function adjusted(servermethod: string, data: object) {
  vi.mocked(sendQuery).mockResolvedValue({ components: { c1: { servermethod, data } } })
  const response = await getPageData({ pageid: 0, components: {} })
  return response.components.c1.data
}

// The total profit is 108 - 72 = 36 and the row's is 27 - 18 = 9, a share of 25%. The discount is
// 30 - 27 = 3, and the price 27 / 3 = 9. `taxation`, absent from the row, becomes 0.
test('sales get positive figures and their share of the total', async () => {
  const row = { quantity: -3, sumto: -30, discountsumto: -27, costsumto: -18 }
  const foot = { discountsumto: -108, costsumto: -72 }
  expect(await adjusted('salelist', { list: { detail: [row], foot } })).toMatchObject({
    list: {
      detail: [
        {
          quantity: 3,
          sumto: 30,
          discountsumto: 27,
          costsumto: 18,
          taxation: 0,
          discountprice: 9,
          discount: 3,
          gainsumto: 9,
          gainsumtoper: 25,
          discountsumtoper: 25,
        },
      ],
      foot: { gainsumto: 36 },
    },
  })
})

// The profit is -27 - (-18) = -9. The response has no `foot`, so one must be created, and a share
// of a missing total is 0 instead of NaN.
test('purchases keep their sign, and shares are 0 without totals', async () => {
  const row = { quantity: -3, discountsumto: -27, costsumto: -18 }
  expect(await adjusted('buylist', { list: { detail: [row] } })).toMatchObject({
    list: { detail: [{ quantity: -3, gainsumto: -9, gainsumtoper: 0 }], foot: {} },
  })
})

// The retail value is 2 × 1.5 + 3 × 2 = 9: a price sent as text counts, and the row without a ware
// adds 0. A quantity of 0 gives the price 0, not Infinity.
test('stock totals are rounded, and rows get a price', async () => {
  const detail = [
    { quantity: 2, sumto: 5, ware: { retailprice: '1.5' } },
    { quantity: 3, sumto: 0, ware: { retailprice: 2 } },
    { quantity: 0, sumto: 4 },
  ]
  expect(
    await adjusted('stockware', { list: { detail, foot: { quantity: 10.456 } } }),
  ).toMatchObject({
    list: {
      detail: [{ price: 2.5 }, { price: 0 }, { price: 0 }],
      foot: { quantity: 10.46, sumto: 0, retailsumto: 9 },
    },
  })
})

test('the case of a source name does not matter; data of unknown sources stays unchanged', async () => {
  const list = { detail: [{ billtype: 16001, billstate: 1002 }] }
  expect(await adjusted('checkList', { list })).toMatchObject({
    list: { detail: [{ billstatename: '已审核' }] },
  })
  // `constructor` exists on every plain object, so this would fail if the completions were looked
  // up in an object instead of a `Map`.
  expect(await adjusted('constructor', { quantity: 1 })).toEqual({ quantity: 1 })
})

// Class 2 moves up behind its parent 1, and class 5 drops out because its parent 9 is not in the
// list. A ware with no pictures keeps the `imagepath` it came with.
test('goods get their first picture, and classes are sorted like their tree', async () => {
  const classes = [
    { id: 1, parent_id: 0 },
    { id: 3, parent_id: 0 },
    { id: 2, parent_id: 1 },
    { id: 5, parent_id: 9 },
  ]
  const detail = [
    { image: [{ imagepath: 'a' }, { imagepath: 'b' }] },
    { image: [], imagepath: 'c' },
  ]
  expect(await adjusted('warelist', { class: classes, list: { detail } })).toMatchObject({
    class: [{ id: 1 }, { id: 2 }, { id: 3 }],
    list: { detail: [{ imagepath: 'a' }, { imagepath: 'c' }] },
  })
})

test.each([
  ['no record', 'basicedit', { basicid: 5 }, { basic: {} }, false],
  ['nothing', 'bill', { billid: 5 }, null, false],
  ['no order to pay', 'orderpayaction', { billid: 5 }, {}, false],
  ['the requested record', 'basicedit', { basicid: 5 }, { basic: { id: 5 } }, true],
  ['a new record', 'basicedit', { basicid: 0 }, { basic: {} }, true],
])('a source that returns %s', async (_, servermethod, param, data, isAccepted) => {
  vi.mocked(sendQuery).mockResolvedValue({ components: { c1: { servermethod, data } } })
  const request = { pageid: 0, components: { c1: { servermethod, ...param } } }
  // A rejected component loses its key altogether, hence `in` and not a comparison with undefined.
  // An id of 0 asks for a new record, so an empty `basic` is accepted there.
  expect('c1' in (await getPageData(request)).components).toBe(isAccepted)
})
