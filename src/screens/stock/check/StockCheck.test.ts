/*
 * Runs a `StockCheck` with a real `Form` against a mocked server. Each test types barcodes through
 * `scan`, decides with `answer` when and in which order the lookups return, and then compares the
 * counts, the failed scans and the packets sent. The save mock also updates what `getCheckEdit`
 * returns, so a reload sees the last save. Tests of lost responses reject a request and set the
 * server's content by hand. `beforeEach` prepares a new, loaded check with store 5, and most steps
 * rely on this.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Event } from '@/core/event'
import { formatStamp } from '@/core/filters'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { PageResult } from '@/core/pages'
import { Form } from '@/framework'
import * as server from '@/server'
import type { CheckBill, CheckRow } from '@/server/contract'
import { StockCheck } from './StockCheck'

// Vitest moves this call above the imports. The server functions return undefined until a test or
// `beforeEach` gives them a result.
vi.mock('@/server')

/** The barcode lookups that are waiting for a response; `answer` sends it. */
const searches: ((found: object) => void)[] = []
/**
 * `place` is the position of the lookup in the order of requests, starting at 0 in each test.
 */
const answer = (place: number, id: number) => searches[place]({ basic: { id, name: '' } })
/**
 * A timer fires after the pending promise callbacks, so the steps that follow an answer have run
 * by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

/**
 * The fixed `createtime` appears again, formatted, in the lists of checks below, where a lost
 * check has to be recognized.
 */
const draft = { id: 0, number: 'PD-1', billtype: 16001, billstate: 1, createtime: 1e9 }
let form: Form
let check: StockCheck

beforeEach(async () => {
  vi.resetAllMocks()
  // Emptied in place, because `answer` and the lookup mock share this array.
  searches.length = 0
  lxapp.event ??= new Event()
  lxapp.operator = { id: 7 } as typeof lxapp.operator
  // Set before each test, because one test switches to company 58.
  Object.assign(lxapp, { account: '13800138000', tenant_app_id: 57 })
  vi.mocked(server.searchBasic).mockImplementation(
    () => new Promise((resolve) => searches.push(resolve)),
  )
  vi.mocked(server.getCheckEdit).mockResolvedValue({ bill: { ...draft } })
  vi.mocked(server.kvsaSaveCheck).mockImplementation(async (packet) => {
    setServerCheck(packet)
    return { bill_id: 50, number: 'PD-1' }
  })
  form = new Form()
  check = new StockCheck(form, 0)
  await check.loadBill()
  // Loading a new check chooses no store, and without one Enter would keep the code instead of
  // looking it up.
  check.stock = { id: 5, name: '门店仓' }
})

const scan = (code: string) => [...code, 'Enter'].forEach((key) => check.onFormKeyPress(key))
const missed = () => form.lookups.failed.map(({ name, fault }) => `${name}: ${fault}`)
/**
 * Rows with the same `ware_id` would overwrite each other here, so this suits tests without SKUs.
 */
const counts = () =>
  Object.fromEntries(check.details.map(({ ware_id, quantity }) => [ware_id, quantity]))

test('every scan is counted once, even if the responses arrive late and in another order', async () => {
  scan('11')
  scan('22')
  scan('11')
  // Lookups 0 and 2 belong to code 11 and find ware 1; lookup 1 finds ware 2. The repeated code
  // has its own lookup, so ware 1 ends with 2.
  answer(2, 1)
  answer(0, 1)
  answer(1, 2)
  await settled()
  expect(vi.mocked(server.searchBasic).mock.calls.map(([, , code]) => code)).toEqual([
    '11',
    '22',
    '11',
  ])
  expect(counts()).toEqual({ 1: 2, 2: 1 })
})

test('goods with SKUs are only counted if the barcode names the SKU', async () => {
  const shirt = { id: 1, name: '短袖', useprop: 1 }
  scan('11')
  scan('22')
  // This answer has a `unitno` and `unitrate` but no SKU, which is not enough for goods with
  // `useprop`.
  searches[0]({ basic: shirt, unitno: 1, unitrate: 12 })
  searches[1]({ basic: shirt, prop_value_id: '3,5' })
  await settled()
  expect(missed()).toEqual(['条码 11: 请选择商品属性'])
  expect(check.details).toMatchObject([{ ware_id: 1, prop_value_id: '3,5', quantity: 1 }])
})

test('a code is reported as missing even if its lookup fails without a message', async () => {
  // With an empty message there are no words to show, so a fixed text must take their place.
  vi.mocked(server.searchBasic).mockRejectedValueOnce(new Error(''))
  scan('11')
  await settled()
  expect(missed()).toEqual(['条码 11: 登录已过期'])
})

test('a code scanned before a store is chosen is kept until the next code replaces it', () => {
  check.stock = { id: 0, name: '' }
  scan('11')
  expect(check.reader.barcode).toBe('11')
  // The first 2 must replace the kept code; otherwise the barcode would become 1122.
  scan('22')
  expect(check.reader.barcode).toBe('22')
  check.stock = { id: 5, name: '门店仓' }
  check.onFormKeyPress('Enter')
  expect(server.searchBasic).toHaveBeenCalledWith(308, 2, '22', { stock_id: 5 })
})

test('finishing a check waits for earlier scans and reports later ones as missing', async () => {
  scan('11')
  // Not awaited: it cannot go on before lookup 0 is answered below.
  const finishing = check.btnOverCheckClick()
  scan('22')
  await settled()
  expect(server.kvsaSaveCheck).not.toHaveBeenCalled()
  expect(missed()).toEqual(['条码 22: 正在提交'])

  // Finishing fails, so the check stays open and the missed scan can be repeated.
  vi.mocked(server.kvsaOverCheck).mockRejectedValue(new Error('服务器忙'))
  answer(0, 1)
  await finishing
  expect(vi.mocked(server.kvsaSaveCheck).mock.lastCall![0].detail).toMatchObject([{ ware_id: 1 }])
  form.lookups.retry()
  // Code 22 was refused before it was looked up, so its retry is the second lookup, at place 1.
  answer(1, 2)
  await settled()
  expect(counts()).toEqual({ 1: 1, 2: 1 })
})

test('while the success message is shown, taps do nothing and scans are reported as missing', async () => {
  await count('11', 1)
  const done = '盘点成功，请到盘点记录查看盘点结果！'
  const showTip = vi.spyOn(form, 'showTip')
  // Not awaited, because the promise stays open while the success message is shown, for
  // `SUCCESS_SECONDS`.
  void check.btnOverCheckClick()
  await vi.waitFor(() => expect(showTip.mock.lastCall![0]).toBe(done))
  // The check is already finished here, but `form.finishing` keeps `_refusesChanges` false, so
  // neither tap may add a second message.
  void check.btnOverCheckClick()
  void check.btnSaveCheckClick()
  scan('22')
  await settled()
  expect(showTip).toHaveBeenCalledOnce()
  expect(missed()).toEqual(['条码 22: 正在提交'])
})

test('the message that a check was saved appears only after the check was loaded again', async () => {
  scan('11')
  answer(0, 1)
  await settled()
  const showTip = vi.spyOn(form, 'showTip')
  let finishReload = () => {}
  // Holds back the reload that follows the save, until `finishReload` is called.
  vi.mocked(server.getCheckEdit).mockReturnValueOnce(
    new Promise((resolve) => (finishReload = () => resolve({ bill: { ...draft, id: 50 } }))),
  )
  const saving = check.btnSaveCheckClick()
  await settled()
  expect(showTip).not.toHaveBeenCalled()
  finishReload()
  await saving
  expect(showTip).toHaveBeenCalledWith('保存盘点单【PD-1】成功！')
})

test('goods scanned while the stock list is open are added to what is counted there', async () => {
  scan('11')
  answer(0, 1)
  await settled()
  scan('11')
  let close: (result: PageResult) => void
  lxapp.openPage = vi.fn(() => new Promise<PageResult>((resolve) => (close = resolve)))
  const counting = check.onBasicSelect('ware')
  answer(1, 1)
  await settled()
  const [row] = vi.mocked(lxapp.openPage).mock.lastCall![0].details as CheckRow[]
  // The list was opened with quantity 1, and the late scan raised the page's row to 2. This
  // difference of 1 is added to the 30 entered in the list: 31.
  close!({ success: true, details: [{ ...row, quantity: 30 }] })
  await counting
  expect(counts()).toEqual({ 1: 31 })
})

test('if another store is chosen, counted goods stay in their store, and a message says so', async () => {
  scan('11')
  answer(0, 1)
  await settled()
  const showTip = vi.spyOn(form, 'showTip')
  const pickStore = (id: number, name: string) => {
    lxapp.openPage = vi.fn(async () => ({ success: true, data: [{ id, name }] }))
    return check.onBasicSelect('stock')
  }
  await pickStore(6, '主仓库')
  expect(check.details).toMatchObject([{ stock_id: 5 }])
  expect(showTip).toHaveBeenCalledWith('已盘点的商品仍属于原仓库！')
  // Forgets the first message, so that the next expectation concerns the return to store 5 alone.
  showTip.mockClear()
  await pickStore(5, '门店仓')
  expect(showTip).not.toHaveBeenCalled()
})

/**
 * The packet of the latest save, including one that was rejected. There must have been a save
 * before.
 */
const sent = () => vi.mocked(server.kvsaSaveCheck).mock.lastCall![0]

/** Sets the check that the server returns: the one sent last, or one that somebody else has changed. */
const setServerCheck = (bill: Partial<CheckBill> = sent()) =>
  vi.mocked(server.getCheckEdit).mockResolvedValue({ bill: { ...draft, ...bill, id: 50 } })

async function count(code: string, id: number) {
  scan(code)
  // The last lookup is the one that `scan` has just started.
  answer(searches.length - 1, id)
  await settled()
}

test('if the response to a save was lost, the next save updates the check that it created', async () => {
  await count('11', 1)
  vi.mocked(server.kvsaSaveCheck).mockRejectedValueOnce(new NoAnswer('没有网络'))
  await check.btnSaveCheckClick()
  // The rejected call skipped the usual mock, so the stored check is set here, as if the request
  // had arrived and just the response was lost.
  setServerCheck()

  await count('22', 2)
  // Agrees with the lost check in number, creator and creation time, so its id 50 can be taken
  // over.
  const found = {
    number: 'PD-1',
    creator_id: 7,
    id: 50,
    billstate: 2,
    createtime: formatStamp(1e9),
  }
  vi.mocked(server.getCheckList).mockResolvedValue({ detail: [found] } as never)
  await check.btnSaveCheckClick()
  expect(sent()).toMatchObject({ billid: 50, billstate: 2, detail: [{}, {}] })
})

test.each([
  ['it reports success', false, '盘点成功，请到盘点记录查看盘点结果！'],
  ['it reports that later counts are not saved', true, '上次提交已成功，之后的修改未保存！'],
])(
  'if the response to finishing was lost, the next attempt does not finish again: %s',
  async (_, counted, words) => {
    await count('11', 1)
    vi.mocked(server.kvsaOverCheck).mockRejectedValueOnce(new NoAnswer('没有网络'))
    await check.btnOverCheckClick()
    // The server has finished the check, although the page received an error. A later count of
    // ware 2 is missing from these rows, which turns the outcome from 'done' into 'late'.
    setServerCheck({ ...sent(), billstate: 1002 })
    if (counted) await count('22', 2)
    const showTip = vi.spyOn(form, 'showTip')
    void check.btnOverCheckClick()
    await vi.waitFor(() => expect(showTip.mock.lastCall![0]).toBe(words))
    // Both calls come from the first attempt; the second one must send neither again.
    expect(server.kvsaSaveCheck).toHaveBeenCalledOnce()
    expect(server.kvsaOverCheck).toHaveBeenCalledOnce()
  },
)

test.each<[string, run: () => Promise<unknown>, words: string]>([
  ['it was saved', () => check.btnSaveCheckClick(), '已成功，请勿重复录入！'],
  ['it may be finished', () => check.btnOverCheckClick(), '可能已成功，请先查看！'],
])('the next new check reports one whose response was lost: %s', async (_, run, words) => {
  // Removes what earlier tests have stored on the device, which could be reported as well.
  localStorage.clear()
  await count('11', 1)
  vi.mocked(server.kvsaSaveCheck).mockRejectedValueOnce(new NoAnswer('没有网络'))
  await run()
  const found = { number: 'PD-1', creator_id: 7, billstate: 2, createtime: formatStamp(1e9) }
  vi.mocked(server.getCheckList).mockResolvedValue({ detail: [found] } as never)
  lxapp.showError = vi.fn()
  // Opens two new checks in turn: the report must appear for the first and not be repeated for the
  // second.
  for (let times = 0; times < 2; times++) {
    await new StockCheck(new Form(), 0).loadBill()
    await settled()
  }
  expect(vi.mocked(lxapp.showError).mock.calls).toEqual([[`盘点单PD-1上次提交${words}`]])
})

test('a save without a response is repeated under a new number if the user may not list checks', async () => {
  await count('11', 1)
  vi.mocked(server.kvsaSaveCheck).mockRejectedValueOnce(new NoAnswer('没有网络'))
  await check.btnSaveCheckClick()
  // Without the list, nobody can tell whether PD-1 was created. The user agrees to the question,
  // and the counts go out as a new check, with `billid` 0.
  vi.mocked(server.getCheckList).mockRejectedValue(new Error('您没有使用此功能的权限！'))
  vi.mocked(server.getNumber).mockResolvedValue('PD-2')
  form.showAsk = async () => true
  await check.btnSaveCheckClick()
  expect(sent()).toMatchObject({ billid: 0, number: 'PD-2', detail: [{ ware_id: 1 }] })
})

test('a check is not finished until a failed scan is dropped', async () => {
  await count('11', 1)
  vi.mocked(server.searchBasic).mockRejectedValueOnce(new Error('服务器忙'))
  scan('22')
  await check.btnOverCheckClick()
  // The second attempt must be stopped too, although the failed scan has already been reported.
  await check.btnOverCheckClick()
  expect(server.kvsaSaveCheck).not.toHaveBeenCalled()
  form.lookups.remove(form.lookups.failed[0])
  void check.btnOverCheckClick()
  await vi.waitFor(() => expect(server.kvsaOverCheck).toHaveBeenCalledWith({ billid: 50 }))
})

test('a check is not finished if the user switches to another company while it is being saved', async () => {
  await count('11', 1)
  // The switch happens during the save, so the account key that `_finish` took before it no longer
  // matches afterwards.
  vi.mocked(server.kvsaSaveCheck).mockImplementation(async () => {
    lxapp.tenant_app_id = 58
    return { bill_id: 50, number: 'PD-1' }
  })
  form.showError = vi.fn()
  await check.btnOverCheckClick()
  expect(form.showError).toHaveBeenCalledWith('盘点数据已保存，尚未生成盘点单！')
  expect(server.kvsaOverCheck).not.toHaveBeenCalled()
})

test('if two users count in the same check, the counts of both are saved', async () => {
  await count('11', 1)
  await check.btnSaveCheckClick()
  const [row] = sent().detail
  // Another user has added ware 3. The next save must send this row along with the own count,
  // which has risen from 1 to 2.
  setServerCheck({ detail: [row, { ...row, ware_id: 3, quantity: 7 }] })
  await count('11', 1)
  await check.btnSaveCheckClick()
  expect(sent().detail).toMatchObject([
    { ware_id: 1, quantity: 2 },
    { ware_id: 3, quantity: 7 },
  ])

  // Now the check has been finished elsewhere. The merge before the third save notices this, so
  // the number of saves stays at 2.
  setServerCheck({ billstate: 1002 })
  await count('22', 2)
  await check.btnSaveCheckClick()
  expect(server.kvsaSaveCheck).toHaveBeenCalledTimes(2)
  expect(check.isFinished).toBe(true)
})
