import { beforeEach, expect, test, vi } from 'vitest'
import { call } from '@/core/request'
import { lxapp } from '@/core/lxapp'
import { getBillEdit, getSettleList, getStockWareBatch } from '.'

vi.mock('@/core/request', () => ({
  call: vi.fn(),
  command: vi.fn(),
  request: vi.fn(),
  checkResult: vi.fn(),
}))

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
let asked: string[]
let open: number
let most: number

beforeEach(() => {
  ;[asked, open, most] = [[], 0, 0]
  const cache = (basictype: number) => ({
    renew: async () => {},
    async getData(id: unknown) {
      const key = `${basictype},${String(id)}`
      asked.push(key)
      most = Math.max(most, ++open)
      await Promise.resolve()
      open--
      return structuredClone(records[key] ?? {})
    },
  })
  Object.assign(lxapp, {
    cache: Object.fromEntries([305, 306, 307, 308, 309, 302, 1004].map((id) => [id, cache(id)])),
  })
})

const load = (bill: object) => {
  vi.mocked(call).mockResolvedValue({ bill: { id: 1, ...bill }, plug: {} })
  return getBillEdit({ billtype: 15004, billid: 1 })
}

test('a loaded bill carries the records and names behind its ids', async () => {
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
  expect(bill).not.toHaveProperty('express')
  expect(bill.detail).toMatchObject([
    { ware: { id: 9 }, unitname: '箱', prop_value_name: '红/大', stock_out_name: '主仓库' },
    { unitname: '罐', prop_value_name: '' },
    { unitname: '', prop_value_name: '' },
  ])
})

test.each([
  ['nothing', undefined],
  ['no bill', { plug: {} }],
  ['a bill that is not the one asked for', { bill: {}, plug: {} }],
])('an answer with %s opens none', async (_, answer) => {
  vi.mocked(call).mockResolvedValue(answer)
  await expect(getBillEdit({ billtype: 15004, billid: 1 })).rejects.toThrow('服务器繁忙')
})

test('what a long bill names is fetched ahead, each record once and six at a time', async () => {
  const detail = Array.from({ length: 40 }, (_, place) => ({ ware_id: 100 + (place % 20) }))
  await load({ detail })
  expect(asked.slice(0, 20)).toEqual([...new Set(asked)])
  expect(most).toBe(6)
})

test('batches name their places, and are asked of all stores unless one is given', async () => {
  vi.mocked(call).mockResolvedValue([{ stock_id: 7, position_id: 0, provider_id: 5 }])
  expect(await getStockWareBatch(9, '', 0, 3)).toMatchObject([
    { stock_name: '主仓库', provider_name: '福来便利店' },
  ])
  const [, data] = vi.mocked(call).mock.lastCall!
  expect(JSON.parse(JSON.stringify(data))).toEqual({
    ware_id: 9,
    prop_value_id: '',
    position_id: 3,
  })
})

test('a bill to be settled has its date and time, or 0', async () => {
  vi.mocked(call).mockResolvedValue({ detail: [{ createtime: 86400 }, { createtime: 0 }] })
  const { detail } = await getSettleList(15004, 0, 30, 5, 0, 0, '', '', 0, [])
  expect(detail).toEqual([{ createtime: new Date(86_400_000) }, { createtime: 0 }])
})
