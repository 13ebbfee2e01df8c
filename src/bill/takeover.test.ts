/*
 * Runs goods collected on another page through to finished rows of a sale, with the server search
 * replaced by prepared answers. Those answers arrive out of order and leave one ware out. The
 * results are read from the rows, the totals and the list of missed arrivals.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { BasicCache } from '@/data/basicCache'
import { searchBasic } from '@/server'
import { btnSelectWareClick } from './takeover'
import { cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

// With `spy`, the module keeps its real functions, and a test replaces just the ones it needs.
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

test('goods picked into a bill come in their order, at what they cost now; one that is gone is told', async () => {
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]!
  wares.setData(1, costing(1, 3) as never)
  // Marks the cached copy as outdated, so its price of 3 must not count: the first row is 2 × 3.5
  // = 7, not 6.
  wares.outdate([1])
  // Ware 3 has no entry here, so its answer has no `basic` and it ends up in `missed`.
  const now: Record<number, object> = { 1: costing(1, 3.5), 2: costing(2, 5) }
  vi.mocked(searchBasic).mockImplementation(async (_type, _by, id) => {
    // The first one is the last to be answered.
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
  expect(bill.form.arrivals.missed).toMatchObject([{ name: '3号', fault: '商品已不存在' }])
})
