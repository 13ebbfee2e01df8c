/*
 * Printing is tested against lookups that are slow, fail or never end, with fake timers in place
 * of real waiting. A scan starts a lookup through the mocked `searchBasic`, and the print
 * functions have to wait for it before they call the mocked `printBill`. That mock never builds a
 * record, so the tests call the `createRecord` function it received to see what would be on the
 * receipt.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { printBill } from '@/bridges/printBill'
import { KVS_BASICTYPE_CLIENT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { BasicCache } from '@/data/basicCache'
import { searchBasic } from '@/server'
import { btnPrintClick, printAfterSave } from './print'
import { onBarCodeEnter } from './rows/scan'
import { choose, cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

vi.mock('@/server')
vi.mock('@/bridges/printBill')

// The tests share `lxapp` and the mocks, so both are reset. With the empty cache, no customer is
// reloaded unless a test supplies a `BasicCache`.
beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  Object.assign(lxapp, { system: {}, promote: undefined, cache: {} })
})
afterEach(() => void vi.useRealTimers())

const findAfter100ms = () =>
  new Promise<object>((resolve) => setTimeout(() => resolve({ basic: cola }), 100))

/** Opens a sale and scans a barcode, which `find` looks up on the server. */
function saleWithScan(find: () => Promise<object>) {
  vi.mocked(searchBasic).mockImplementation(find as never)
  const bill = loaded(SaleBillWorker, 15004)
  const showTip = vi.spyOn(bill.form, 'showTip').mockImplementation(() => {})
  // The scan is not awaited, so its lookup is still running when the caller taps print.
  void onBarCodeEnter(bill, '690')
  return { bill, told: () => showTip.mock.calls.map(([message]) => message) }
}

test('a single receipt is printed after all goods are loaded, even those scanned meanwhile', async () => {
  const { bill, told } = saleWithScan(findAfter100ms)
  void btnPrintClick(bill)
  await vi.advanceTimersByTimeAsync(50)
  // The first lookup ends at 100 ms and this one at 150 ms, so waiting once for the first would
  // print 3 instead of 6. The second tap only produces the tip.
  void onBarCodeEnter(bill, '690')
  void btnPrintClick(bill)
  await vi.runAllTimersAsync()
  expect(told()).toEqual(['打印中，请稍后！'])
  const totals = vi.mocked(printBill).mock.calls.map(([, , createRecord]) => createRecord(true))
  expect(totals).toMatchObject([{ 单据金额: 6 }])
})

test.each([
  ['fails', () => Promise.reject(new Error('服务器繁忙'))],
  ['never ends', () => new Promise<never>(() => {})],
  ['finds no goods', async () => ({})],
])('if a lookup %s, nothing is printed until the user has dismissed it', async (_, find) => {
  const { bill, told } = saleWithScan(find)
  void btnPrintClick(bill)
  // This also fires the timeout that ends the wait for a lookup without an answer.
  await vi.runAllTimersAsync()
  expect(told()).toEqual(['1项未加入，请重试或忽略！'])
  expect(printBill).not.toHaveBeenCalled()

  const { lookups } = bill.form
  lookups.remove(lookups.failed[0])
  // The second tap prints only if the first one has reset `isPrinting` despite ending with a
  // message.
  await btnPrintClick(bill)
  expect(printBill).toHaveBeenCalledOnce()
})

test('nothing happens if the user leaves the page while goods are being loaded', async () => {
  const { bill, told } = saleWithScan(findAfter100ms)
  void btnPrintClick(bill)
  // The page is left during the wait, so the check after it has to stop both the receipt and any
  // tip.
  bill.form.isOpen = false
  await vi.runAllTimersAsync()
  expect(printBill).not.toHaveBeenCalled()
  expect(told()).toEqual([])
})

// The first response contains no name, yet the receipt must still show the customer's. Without a
// response, the entry stays outdated and the 50 known before is kept.
test.each([
  [
    'that the customer owes after the save',
    async () => ({ basic: { id: 21, receivesumto: 0 } }),
    0,
  ],
  ['known before, if the server does not respond', () => new Promise<never>(() => {}), 50],
])('the receipt printed on saving shows the amount %s', async (_, respond, owed) => {
  lxapp.cache = { [KVS_BASICTYPE_CLIENT]: new BasicCache({ id: KVS_BASICTYPE_CLIENT }) }
  vi.mocked(searchBasic).mockImplementation(respond as never)
  const bill = loaded(SaleBillWorker, 15004)
  choose(bill, 'customer', 21, '福来便利店')
  bill.controls.customer.value!.receivesumto = 50
  void printAfterSave(bill, 1002, true)
  await vi.runAllTimersAsync()
  const [[, , createRecord]] = vi.mocked(printBill).mock.calls
  expect(createRecord(true)).toMatchObject({ 客户: '福来便利店', 应收款: owed })
})
