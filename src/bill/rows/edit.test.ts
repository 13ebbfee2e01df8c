/*
 * Checks how rows, promotions, gifts and totals of a sale bill change together when goods are
 * added, edited or removed. Promotions and the goods cache are read from the shared `lxapp`, so
 * each test sets them before it scans goods. Gifts take two steps: their goods record is loaded
 * into the cache, and then the promotions are applied again to add the row.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Ware } from '@/trade'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import type { Promotion } from '@/core/session'
import { Form } from '@/framework'
import { initData } from '../open'
import { SaleBillWorker } from '../workers/trade'
import { appendGridWare, changeGridWare, delGridRow } from './edit'

const retail = (price: number) => [
  { prop_value_id: '', unitno: 0, pricetype: 2, basic_id: 0, price },
]
const cola: Ware = { id: 1, name: '可乐', unitname: '罐', price: retail(3) }
const glass: Ware = { id: 2, name: '玻璃杯', unitname: '个', price: retail(5) }

const sale = () => {
  const bill = new SaleBillWorker(new Form(), { billtype: 15004 })
  initData(bill, { bill: { billstate: 1, detail: [] }, plug: {} } as never)
  return bill
}
/**
 * Without other values, this is a discount to 90%, e.g. 3 × 3 × 90% = 8.1 for three cans.
 */
const promote = (promotion: Partial<Promotion>) =>
  (lxapp.promote = [
    { id: 9, promoteweek: 127, rangemode: 0, promotemode: 0, promotevalue: 90, ...promotion },
  ])

/** Sets a promotion: three cans come with a free glass. */
const giveGlass = () => {
  const give = [{ ware_id: 2, prop_value_id: '', prop_value_name: '', quantity: 1 }]
  promote({ promotemode: 6, promotevalue: [{ value1: 3, give }] })
}

// `lxapp` is shared by the tests, so a promotion or cache left over from one test would change the
// next.
beforeEach(() => Object.assign(lxapp, { promote: undefined, cache: {}, event: new Event() }))

/**
 * Waits for each scan, so that the next one finds the row that it has to be merged with.
 */
const scan = async (bill: SaleBillWorker, times: number) => {
  for (let time = 0; time < times; time++) await appendGridWare(bill, { ware: cola, quantity: 1 })
}

test('the same goods scanned three times are one row', async () => {
  const bill = sale()
  await scan(bill, 3)
  expect(bill.wares).toMatchObject([{ quantity: 3, price: 3, taxsumto: 9, unitname: '罐' }])
  expect(bill.totals).toMatchObject({ warequantity: 3, billsumto: 9 })
})

// The promotion has already changed the discount and state of the first row when the second can is
// scanned. The new can must still be recognized as the same goods.
test('the same goods stay one row while a promotion applies', async () => {
  promote({})
  const bill = sale()
  await scan(bill, 3)
  expect(bill.wares).toMatchObject([{ quantity: 3, discount: 90, taxsumto: 8.1, state: 2 }])
})

test('a gift is added once with the third can, and removed when there are fewer', async () => {
  giveGlass()
  // Stays empty until `getData` is called, so the gift is not found at first and has to be loaded.
  const held = new Map<number, Ware>()
  const getData = async (id: number) => {
    held.set(id, glass)
    return glass
  }
  lxapp.cache[KVS_BASICTYPE_WARE] = { getData, value: (id: number) => held.get(id) } as never

  const bill = sale()
  // The fourth can must not add a second glass. The total is 4 × 3 = 12, because the glass is
  // free.
  await scan(bill, 4)
  expect(bill.wares).toMatchObject([{ quantity: 4 }, { ware: { id: 2 }, quantity: 1, taxsumto: 0 }])
  expect(bill.totals.billsumto).toBe(12)

  // Two cans are below the required three, so the gift row has to go.
  const [cans] = bill.wares
  cans.quantity = 2
  await changeGridWare(bill, cans, 'quantity')
  expect(bill.wares).toEqual([cans])
  await delGridRow(bill, cans)
  expect(bill.totals.billsumto).toBe(0)
})

// Loading succeeds here, so there is no failure to show, but the cache still has no record from
// which a row could be made.
test('a gift whose goods were deleted is left out without a message', async () => {
  giveGlass()
  lxapp.cache[KVS_BASICTYPE_WARE] = { getData: async () => ({}), value: () => undefined } as never
  const bill = sale()
  await scan(bill, 4)
  expect(bill.form.lookups.list).toEqual([])
  expect(bill.wares).toHaveLength(1)
})

// The fourth can does not request the gift again, so there is one message, not two. Deleting the
// cans means that no gift is due, which removes the message and forgets the request.
test('a gift that cannot be loaded is reported until it is no longer due', async () => {
  giveGlass()
  const getData = vi.fn().mockRejectedValue(new Error('服务器繁忙'))
  lxapp.cache[KVS_BASICTYPE_WARE] = { getData, value: () => undefined } as never
  const bill = sale()
  await scan(bill, 4)
  const { lookups } = bill.form
  expect(lookups.failed).toMatchObject([{ name: '赠品', fault: '服务器繁忙' }])
  await delGridRow(bill, bill.wares[0])
  expect(lookups.list).toEqual([])

  // A dismissed message only returns when the gift becomes due again.
  await scan(bill, 3)
  // Stands for the user dismissing the message. The gift stays in `requestedGiftIds`, so the next
  // can does not bring it back.
  lookups.remove(lookups.failed[0])
  await scan(bill, 1)
  expect(lookups.list).toEqual([])
  await delGridRow(bill, bill.wares[0])
  await scan(bill, 3)
  expect(lookups.failed).toHaveLength(1)
})

// The reopened row has no `lastPriceColumn`, yet the new amount must follow from the typed 33.6:
// 33.6 × 10 = 336. A price before discount and tax rounded to 33.04 would give 336.02 instead.
test('an amount typed on a draft still counts after the draft was opened again', async () => {
  const bill = sale()
  await scan(bill, 3)
  const [row] = bill.wares
  Object.assign(row, { discount: 90, taxrate: 13, taxprice: 33.6 })
  await changeGridWare(bill, row, 'taxprice')

  const detail = [{ ...row, lastPriceColumn: undefined, orientation: 1002, ware_id: 1 }]
  const reopened = sale()
  initData(reopened, { bill: { billstate: 2, detail }, plug: {} } as never)
  const [draftRow] = reopened.wares
  await changeGridWare(reopened, Object.assign(draftRow, { quantity: 10 }), 'quantity')
  expect(draftRow).toMatchObject({ taxprice: 33.6, taxsumto: 336 })
})
