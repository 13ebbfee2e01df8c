import { beforeEach, expect, test, vi } from 'vitest'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { BillCache } from '@/data'
import { BasicCache } from '@/data/basicCache'
import { searchBasic } from '@/server'
import { onBasicSelected } from './headFields'
import { btnSelectWareClick, addQuickEntryGoods } from './addGoods'
import { choose, cola, loaded } from './testBill'
import { AllotBillWorker } from './workers/stock'
import { SaleBillWorker } from './workers/trade'

vi.mock('@/server', { spy: true })

const costing = (id: number, price: number) => ({
  ...cola,
  id,
  price: [{ ...cola.price![0], price }],
})

beforeEach(() => {
  const wares = new BasicCache({ id: KVS_BASICTYPE_WARE })
  Object.assign(lxapp, { promote: undefined, cache: { [KVS_BASICTYPE_WARE]: wares } })
  const prop = { unitno: 0, unitrate: 1, prop_value_id: '', quantity: 2, price: 3 }
  const data = [1, 2, 3].map((id) => ({ ware: { id, name: `${id}号` }, props: [prop] }))
  lxapp.openPage = vi.fn(async () => ({ success: true, value: { data } }))
})

// The picker reports price 3 for all goods, but the rows use the renewed prices: 2 × 3.5 = 7 and 2
// × 5 = 10. Goods 3 are absent from `now`, so they end up in `failed` without stopping the others.
test('picked goods are added in their order at current prices, and deleted ones are reported', async () => {
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]!
  wares.setData(1, costing(1, 3) as never)
  wares.markOutdated([1])
  const now: Record<number, object> = { 1: costing(1, 3.5), 2: costing(2, 5) }
  vi.mocked(searchBasic).mockImplementation(async (_type, _by, id) => {
    // The response for the first goods arrives last.
    if (id === 1) await new Promise((resolve) => setTimeout(resolve, 20))
    return { basic: now[id as number] } as never
  })

  const bill = loaded(SaleBillWorker, 15004)
  await btnSelectWareClick(bill)
  expect(bill.wares.map(({ ware, taxsumto }) => [ware.id, taxsumto])).toEqual([
    [1, 7],
    [2, 10],
  ])
  expect(bill.totals.billsumto).toBe(17)
  expect(bill.form.lookups.failed).toMatchObject([{ name: '3号', fault: '商品已不存在' }])
})

test('the picker for a transfer shows the stock of the store that the goods leave', async () => {
  lxapp.openPage = vi.fn(async () => undefined)
  const bill = loaded(AllotBillWorker, 15017)
  choose(bill, 'stock_out', 1, '主仓库')
  choose(bill, 'stock_in', 2, '门店仓')
  await btnSelectWareClick(bill)
  expect(lxapp.openPage).toHaveBeenCalledWith(expect.objectContaining({ stock_id: 1 }))
})

test('goods get the prices of the last chosen customer, even if they are loaded later or were cached for long', async () => {
  const own = (price: number, basic_id: number) => ({
    ...{ prop_value_id: '', unitno: 0, pricetype: 6 },
    ...{ price, basic_id },
  })
  const sold = (id: number, price: number) => ({
    ...costing(id, 6),
    price: [own(price, 21), own(price + 1, 22)],
  })
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]!
  wares.setData(1, sold(1, 3) as never)
  wares.markOutdated([1])
  const answers: (() => void)[] = []
  vi.mocked(searchBasic).mockImplementation((_type, _by, id) => {
    const basic = sold(id as number, 4)
    return new Promise((resolve) => answers.push(() => resolve({ basic } as never)))
  })

  const bill = loaded(SaleBillWorker, 15004)
  bill.quickEntry = new BillCache(15004)
  const pick = (id: number, pricetype: number) =>
    bill.quickEntry!.addDetail([{ ware: { id }, prop: { quantity: 1, price: 6, pricetype } }])
  pick(1, 2)
  pick(2, 2)
  pick(3, 0)
  // Not awaited, because it settles only after the held responses are released below; awaiting it
  // here would block the test.
  void addQuickEntryGoods(bill)
  // Goods 1 come from the cache, although outdated, so their row exists before any response. The
  // others still wait while the customer changes twice.
  await vi.waitFor(() => expect(bill.wares).toHaveLength(1))
  for (const id of [21, 22]) onBasicSelected(bill, 'customer', { id, name: '' })
  for (const answer of answers) answer()
  await bill.form.lookups.waitForAll()
  // Customer 22 pays 4 + 1 = 5, also for goods 1, cached at 3. Goods 3 have price type 0 and keep
  // their 6.
  expect(bill.wares.map(({ price, pricetype }) => [price, pricetype])).toEqual([
    [5, 6],
    [5, 6],
    [6, 0],
  ])
})
