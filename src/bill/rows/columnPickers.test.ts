/*
 * Checks that picking a unit replaces a typed price only if the unit really changes. The goods
 * record exists twice, in the draft row and in the cache, with different pack prices, so the
 * result shows which of them was used.
 */
import { expect, test, vi } from 'vitest'
import { sleep } from '@/core/comDriver'
import { BILL_ORIENTATION_WARE_OUT, KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { BasicCache } from '@/data/basicCache'
import type { Ware } from '@/trade'
import { loaded } from '../testBill'
import { SaleBillWorker } from '../workers/trade'
import { changeGridWare } from './edit'
import { pickColumnValue } from './columnPickers'

// After a pick, the stock of the row is loaded, which would otherwise call the server.
vi.mock('@/server', () => ({ getBillStockQuantity: async () => 0, searchBasic: vi.fn() }))

const price = (unitno: number, price: number) => ({
  ...{ prop_value_id: '', unitno, pricetype: 2, basic_id: 0 },
  price,
})
const box = { unitno: 1, unitname: '箱', unitrate: 12 }
const pack = { unitno: 2, unitname: '提', unitrate: 6 }
const cola = (packPrice: number): Ware => ({
  ...{ id: 1, name: '可乐', unitname: '罐', unit: [box, pack] },
  price: [price(0, 7), price(1, 80), price(2, packPrice)],
})

// Picking the box again returns no changed fields, so the typed 70 stays. Picking the pack copies
// the cached record into the row first, which gives 42 instead of the draft's outdated 40.
test.each([
  ['the same one again: the typed price stays', box, 70],
  ['another one: its current price is used', pack, 42],
])('choosing a unit for goods on a draft, %s', async (_, unit, expected) => {
  const wares = new BasicCache({ id: KVS_BASICTYPE_WARE })
  wares.setData(1, cola(42) as never)
  Object.assign(lxapp, { cache: { [KVS_BASICTYPE_WARE]: wares }, promote: undefined })
  // Answers the unit picker with the unit of this case, as if the user had tapped it.
  lxapp.openPage = () => sleep(1).then(() => ({ success: true, data: unit }))

  const sold = { orientation: BILL_ORIENTATION_WARE_OUT, ware: cola(40), quantity: 1, price: 80 }
  const bill = loaded(SaleBillWorker, 15004, { detail: [{ ...sold, ...box }] })
  const [row] = bill.wares
  // `changeGridWare` expects the new value to be in the row already, so it is set before the call.
  row.taxprice = 70
  await changeGridWare(bill, row, 'taxprice')
  await pickColumnValue(bill, row, 'wareunit')
  expect(row).toMatchObject({ unitno: unit.unitno, price: expected, taxsumto: expected })
})
