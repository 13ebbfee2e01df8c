/*
 * Goods picked in quick entry are held in a `BillCache` until the sale made from them is known to
 * be saved. These tests follow that path: the goods are loaded into a bill, the bill is saved, and
 * then the sold quantities are removed from the cache. Most of them deal with a save whose outcome
 * is unknown, where `removeSoldGoods` looks for the sale in the bill list. Goods must neither stay
 * after a sale nor be removed twice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { BillCache } from '@/data'
import { Form } from '@/framework'
import { getBillEdit, getBillList, kvsaSaveBill } from '@/server'
import { btnDraftClick, btnOverClick } from './commands'
import { removeSoldGoods } from './lostBills'
import { appendGridWare } from './rows/edit'
import { addQuickEntryGoods } from './addGoods'
import { choose, cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

// With `spy`, the server functions keep their real code until a test or `beforeEach` gives them a
// result.
vi.mock('@/server', { spy: true })
vi.mock('vant', () => ({ showToast: vi.fn(), closeToast: vi.fn() }))

const getData = vi.fn()
/**
 * Picking the same goods again adds to the quantity: 1 and then 4 are held as 商品1:5.
 */
const pick = (picked: BillCache, id: number, quantity: number) =>
  picked.addDetail([{ ware: { id, name: `商品${id}` }, prop: { quantity, price: 3 } }])
const held = ({ detail }: BillCache) =>
  detail.map(({ ware, quantity }) => `${ware.name}:${quantity}`).join(' ')

/** A new sale from quick entry that is still loading its three goods. */
function quickSale() {
  // `quickEntry` has to be filled before `addQuickEntryGoods` starts. Each id is also the
  // quantity, so goods 2 are picked twice. `taking` is returned without waiting, which lets tests
  // act while goods are loading.
  const bill = loaded(SaleBillWorker, 15004)
  choose(bill, 'customer', 21, '福来便利店')
  choose(bill, 'stock_out', 31, '主仓库')
  bill.quickEntry = new BillCache(15004, '1_5')
  for (const id of [1, 2, 3]) pick(bill.quickEntry, id, id)
  return { bill, picked: bill.quickEntry, taking: addQuickEntryGoods(bill) }
}

beforeEach(() => {
  // Picked goods are kept in the browser's storage and would otherwise carry over into the next
  // test.
  localStorage.clear()
  vi.clearAllMocks()
  vi.mocked(kvsaSaveBill).mockResolvedValue(70)
  getData.mockImplementation(async (id: number) => ({ ...cola, id }))
  Object.assign(lxapp, { system: {}, operator: { id: 5 }, promote: undefined })
  lxapp.cache = { [KVS_BASICTYPE_WARE]: { getData } } as never
})

test('a sale waits for all goods from quick entry and is not posted while any are missing', async () => {
  // The answers are used up in order of the requests: goods 1 fail, goods 2 come back empty, and
  // goods 3 get the default answer.
  getData.mockRejectedValueOnce(new Error('服务器繁忙')).mockResolvedValueOnce({})
  const { bill, picked } = quickSale()
  await btnOverClick(bill)
  expect(kvsaSaveBill).not.toHaveBeenCalled()
  const { lookups } = bill.form
  expect(lookups.failed).toMatchObject([
    { name: '商品2', fault: '商品已不存在' },
    { name: '商品1', fault: '服务器繁忙' },
  ])

  // This dismisses 商品2, and the retry then loads 商品1. It is added after goods 3, hence the order
  // 3, 1 in the packet. The dismissed goods also leave quick entry once the sale is saved.
  lookups.remove(lookups.failed[0])
  await lookups.retry()
  void btnOverClick(bill)
  await vi.waitFor(() => expect(held(picked)).toBe(''))
  const [{ detail }] = vi.mocked(kvsaSaveBill).mock.lastCall!
  expect(detail).toMatchObject([{ ware_id: 3 }, { ware_id: 1 }])
})

test('goods that were deleted after they were picked are reported and not sold', async () => {
  getData.mockResolvedValueOnce({ ...cola, deleted: 1 })
  const { bill, taking } = quickSale()
  await taking
  expect(bill.form.lookups.failed).toMatchObject([{ name: '商品1', fault: '商品已不存在' }])
  expect(bill.wares.map(({ ware }) => ware.id)).toEqual([2, 3])
})

test('goods are added in the order in which they were picked, even if responses arrive in another order', async () => {
  let answer = (_: object) => {}
  getData.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const { bill, taking } = quickSale()
  // All three requests must have started before the first is answered. Otherwise goods 2 and 3
  // would have had no chance to get ahead.
  await vi.waitFor(() => expect(getData).toHaveBeenCalledTimes(3))
  answer(cola)
  await taking
  expect(bill.wares.map(({ ware, quantity }) => [ware.id, quantity])).toEqual([
    [1, 1],
    [2, 2],
    [3, 3],
  ])
})

/**
 * The entry in the bill list by which an unconfirmed sale is recognised. Its creator is the
 * operator set in `beforeEach`.
 */
const sold = { number: 'N1', billstate: 1002, creator_id: 5, createtime: formatStamp(1e9) }
// Picking 4 more of goods 1 makes 5. If the sale is found, its 1, 2 and 3 are subtracted and only
// 4 of goods 1 remain; if not, nothing is subtracted.
test.each([
  ['was saved: only goods picked later remain', [sold], '商品1:4'],
  ['was not saved: all goods remain', [], '商品1:5 商品2:2 商品3:3'],
])('an unconfirmed sale from quick entry %s', async (_, detail, left) => {
  vi.mocked(kvsaSaveBill).mockRejectedValue(new NoAnswer('网络连接失败'))
  const { bill } = quickSale()
  await btnOverClick(bill)
  bill.form.trueClose()

  // The client was restarted in the meantime.
  const picked = new BillCache(15004, '1_5')
  // A new cache with the same key gets the goods back from storage, so the open question about the
  // sale must have survived there too.
  picked.load()
  pick(picked, 1, 4)
  vi.mocked(getBillList).mockRejectedValueOnce(new NoAnswer('网络连接失败'))
  // While the server cannot be asked, the result is `false` and the question stays open for the
  // next call.
  expect(await removeSoldGoods(new Form(), picked)).toBe(false)
  vi.mocked(getBillList).mockResolvedValue({ detail } as never)
  expect(await removeSoldGoods(new Form(), picked)).toBe(true)
  expect(held(picked)).toBe(left)

  // The question is settled now: the third call sends no request and subtracts nothing more.
  expect(await removeSoldGoods(new Form(), picked)).toBe(true)
  expect(getBillList).toHaveBeenCalledTimes(2)
})

test('posting an unconfirmed draft from the bill list removes its goods from quick entry', async () => {
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(new NoAnswer('网络连接失败'))
  const { bill, picked } = quickSale()
  // The draft opened below has no `quickEntry` of its own, so the goods have to be found through
  // `lxapp.billCache`.
  lxapp.billCache = { 15004: picked }
  await btnDraftClick(bill)
  bill.form.trueClose()

  const draft = loaded(SaleBillWorker, 15004, { id: 70, billstate: 2 })
  choose(draft, 'customer', 21, '福来便利店')
  choose(draft, 'stock_out', 31, '主仓库')
  await appendGridWare(draft, { ware: cola, quantity: 1 })
  vi.mocked(getBillEdit).mockResolvedValue({ bill: draft.data.bill } as never)
  draft.controls.number.text = 'N7'
  void btnOverClick(draft)
  // The draft holds a single cola, yet all three picked goods go: what counts is what the
  // unconfirmed save contained, not the rows posted now. The new number N7 must not prevent this.
  await vi.waitFor(() => expect(held(picked)).toBe(''))
})

test('goods are removed from quick entry only once, even if the number of an unconfirmed sale was changed', async () => {
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(new NoAnswer('网络连接失败'))
  const { bill, picked } = quickSale()
  await btnOverClick(bill)
  vi.mocked(getBillList).mockResolvedValue({ detail: [sold] } as never)
  bill.controls.number.text = 'N2'
  void btnOverClick(bill)
  await vi.waitFor(() => expect(held(picked)).toBe(''))

  // If the first save were still open, this call would find N1 in the list and subtract 1 from the
  // new 4.
  pick(picked, 1, 4)
  await removeSoldGoods(new Form(), picked)
  expect(held(picked)).toBe('商品1:4')
})

test('goods are removed from quick entry if the browser has sent the sale twice and only the second request was refused', async () => {
  // Each save is refused because the number exists. Since the list contains the sale, it still
  // counts as saved.
  vi.mocked(kvsaSaveBill).mockRejectedValue(new Error('单据编号已存在！'))
  vi.mocked(getBillList).mockResolvedValue({ detail: [sold] } as never)
  const { bill, picked } = quickSale()
  void btnOverClick(bill)
  await vi.waitFor(() => expect(held(picked)).toBe(''))
})

// A response settles the sale without a look at the list. Otherwise the list is asked once after a
// wait. A sale missing there while its request is still running may yet be saved, so the answer is
// `false` and all goods stay. After a failed request, as tested above, a missing sale counts as
// not saved.
test.each([
  ['gets a response', '', true],
  ['is found on the server', '商品1:4', true],
  ['is still running', '商品1:5 商品2:2 商品3:3', false],
])('before more is sold, an earlier sale is checked: it %s', async (how, left, mayGoOn) => {
  vi.useFakeTimers()
  let answer = (_: number) => {}
  vi.mocked(kvsaSaveBill).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  vi.mocked(getBillList).mockResolvedValue({
    detail: how === 'is found on the server' ? [sold] : [],
  } as never)
  const { bill, picked } = quickSale()
  void btnOverClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalled())
  // Closing the page does not end the request, so the check below meets a save that is still under
  // way.
  bill.form.trueClose()

  const settled = removeSoldGoods(new Form(), picked)
  if (how === 'gets a response') answer(70)
  else pick(picked, 1, 4)
  // Fake time passes the limit for waiting on the running save, so that `settled` can resolve.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await settled).toBe(mayGoOn)
  expect(held(picked)).toBe(left)
  expect(getBillList).toHaveBeenCalledTimes(how === 'gets a response' ? 0 : 1)
  vi.useRealTimers()
})
