/*
 * Checks that a price learned from a scan survives the price update for a newly chosen customer.
 * The goods cache, the scan answer and the later reload are set separately, so each can carry its
 * own price.
 */
import { expect, test, vi } from 'vitest'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { BasicCache } from '@/data/basicCache'
import { searchBasic } from '@/server'
import { choose, cola, loaded } from '../testBill'
import { SaleBillWorker } from '../workers/trade'
import { updatePricesForCustomer } from './edit'
import { onBarCodeEnter } from './scan'

vi.mock('@/server', () => ({ searchBasic: vi.fn() }))

const costing = (price: number) => ({ ...cola, price: [{ ...cola.price![0], price }] })

test.each([
  ['is reloaded', async () => ({ basic: costing(3) })],
  ['cannot be reloaded', async () => Promise.reject(new Error('x'))],
])(
  'the new price of scanned goods stays when a customer is chosen and the goods record %s',
  async (_, read) => {
    const wares = new BasicCache({ id: KVS_BASICTYPE_WARE })
    // The cache holds price 2 while the scan answers 3. This difference makes the scan mark goods
    // 1 as outdated.
    wares.setData(1, costing(2) as never)
    Object.assign(lxapp, { cache: { [KVS_BASICTYPE_WARE]: wares }, promote: undefined })
    const bill = loaded(SaleBillWorker, 15004)
    vi.mocked(searchBasic).mockResolvedValueOnce({ basic: costing(3) } as never)
    await onBarCodeEnter(bill, '69')
    expect(bill.wares).toMatchObject([{ price: 3 }])

    // This read either returns 3 or fails. In neither case may the cached 2 come back.
    vi.mocked(searchBasic).mockImplementation(read as never)
    choose(bill, 'customer', 7, '福来')
    await updatePricesForCustomer(bill)
    expect(bill.wares).toMatchObject([{ price: 3 }])
  },
)
