/*
 * Tests how bills, batches and settlement lists are completed after loading, without a server or
 * real caches. `sendQuery` is mocked to give the raw answer, and a fake `lxapp.cache` supplies the
 * referenced records while it logs every request. The tests then compare the completed result, the
 * logged keys or the data that was sent.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sendQuery } from '@/core/request'
import { lxapp } from '@/core/lxapp'
import { getBillEdit, getSettleList, getStockWareBatch } from '.'

// Vitest moves this call above the imports, so the modules under test already receive the mocks
// when they load.
vi.mock('@/core/request', () => ({
  sendQuery: vi.fn(),
  sendCommand: vi.fn(),
  request: vi.fn(),
  checkResult: vi.fn(),
}))

/**
 * The keys have the form `basictype,id`, as `getData` below builds them: `1004,5` is the client
 * with id 5.
 */
const records: Record<string, object> = {
  '1004,5': { id: 5, name: '福来便利店' },
  '306,7': { id: 7, name: '主仓库' },
  '308,9': {
    id: 9,
    name: '可乐',
    unitname: '罐',
    unit: [{ unitno: 1, unitname: '箱' }],
    sku: [{ prop_value_id: '1,2', prop_value_name: '红/大' }],
  },
}
let requestedKeys: string[]
let running: number
let maxRunning: number

beforeEach(() => {
  ;[requestedKeys, running, maxRunning] = [[], 0, 0]
  const cache = (basictype: number) => ({
    renew: async () => {},
    async getData(id: unknown) {
      const key = `${basictype},${String(id)}`
      requestedKeys.push(key)
      // Counts this call as running before the first `await`, so `maxRunning` holds the largest
      // number of overlapping loads.
      maxRunning = Math.max(maxRunning, ++running)
      // Yields once so that other loads can start before this one ends. Without it, `maxRunning`
      // could never exceed 1.
      await Promise.resolve()
      running--
      // A copy keeps changes made by the tested code out of the shared fixtures. An unknown key
      // gives an empty record, not a failure.
      return structuredClone(records[key] ?? {})
    },
  })
  Object.assign(lxapp, {
    cache: Object.fromEntries([305, 306, 307, 308, 309, 302, 1004].map((id) => [id, cache(id)])),
  })
})

const load = (bill: object) => {
  // The bill gets id 1 to match the `billid` requested below, since a bill without its id is
  // rejected.
  vi.mocked(sendQuery).mockResolvedValue({ bill: { id: 1, ...bill }, plug: {} })
  return getBillEdit({ billtype: 15004, billid: 1 })
}

test('a loaded bill has the records and names of its ids', async () => {
  const { bill } = await load({
    client_id: 5,
    stock_out_id: 7,
    express_id: 0,
    detail: [
      { ware_id: 9, unitno: 1, prop_value_id: '1,2', stock_out_id: 7 },
      { ware_id: 9, unitno: 0, prop_value_id: '', prop_value_name: '旧名' },
      { ware_id: 9, unitno: 2, prop_value_id: '8' },
    ],
  })
  expect(bill).toMatchObject({ client: { name: '福来便利店' }, stock_out: { name: '主仓库' } })
  // An id of 0 refers to nothing, so no `express` is loaded or added.
  expect(bill).not.toHaveProperty('express')
  // Unit 0 is the base unit, named by the ware itself. The empty SKU replaces the old name with an
  // empty one, and the unknown unit 2 and SKU 8 also give empty names.
  expect(bill.detail).toMatchObject([
    { ware: { id: 9 }, unitname: '箱', prop_value_name: '红/大', stock_out_name: '主仓库' },
    { unitname: '罐', prop_value_name: '' },
    { unitname: '', prop_value_name: '' },
  ])
})

test.each([
  ['nothing', undefined],
  ['no bill', { plug: {} }],
  ['a bill without its id', { bill: {}, plug: {} }],
])('a response with %s is an error', async (_, response) => {
  vi.mocked(sendQuery).mockResolvedValue(response)
  await expect(getBillEdit({ billtype: 15004, billid: 1 })).rejects.toThrow('服务器繁忙')
})

test('the records of a long bill are preloaded, each once and six at a time', async () => {
  // Forty rows share twenty wares, with ids 100 to 119.
  const detail = Array.from({ length: 40 }, (_, index) => ({ ware_id: 100 + (index % 20) }))
  await load({ detail })
  // The first twenty requests are the preload and already cover every distinct key. The fake cache
  // stores nothing, so filling the rows asks for the same keys again afterwards.
  expect(requestedKeys.slice(0, 20)).toEqual([...new Set(requestedKeys)])
  expect(maxRunning).toBe(6)
})

test('batches get the names of store and supplier; store 0 requests those of all stores', async () => {
  vi.mocked(sendQuery).mockResolvedValue([{ stock_id: 7, position_id: 0, provider_id: 5 }])
  expect(await getStockWareBatch(9, '', 0, 3)).toMatchObject([
    { stock_name: '主仓库', provider_name: '福来便利店' },
  ])
  const [, data] = vi.mocked(sendQuery).mock.lastCall!
  // The JSON round trip drops undefined members, which shows that store 0 leaves no `stock_id` in
  // the request.
  expect(JSON.parse(JSON.stringify(data))).toEqual({
    ware_id: 9,
    prop_value_id: '',
    position_id: 3,
  })
})

test('the time of a bill to settle is a date, or 0', async () => {
  vi.mocked(sendQuery).mockResolvedValue({ detail: [{ createtime: 86400 }, { createtime: 0 }] })
  const { detail } = await getSettleList(15004, 0, 30, 5, 0, 0, '', '', 0, [])
  // The stamp is in seconds: 86400 is one day, or 86,400,000 milliseconds. A stamp of 0 must stay
  // 0 and not become a date in 1970.
  expect(detail).toEqual([{ createtime: new Date(86_400_000) }, { createtime: 0 }])
})
