/*
 * Checks what is sent to the server and what the user is told when a bill is saved as a draft,
 * posted or approved. A test builds a bill on the page, sets the answers of the mocked server,
 * taps a button and then reads the toasts with `told` and the last request with `sent`. Besides
 * plain saves, the cases cover refusals, requests without an answer, changes by other users, and
 * scans or price updates that overlap with a save. The tests share `lxapp` and the mocks, which
 * `beforeEach` sets up again.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { closeToast, showConfirmDialog, showToast } from 'vant'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { Form } from '@/framework'
import { getBillEdit, getBillList, getNumber, kvsaSaveBill, searchBasic } from '@/server'
import { btnCheckClick, btnDraftClick, btnOverClick } from './commands'
import { loadData } from './open'
import { btnChangePayClick } from './payment'
import { onBasicBlur, onBasicSelected } from './headFields'
import { appendGridWare, setAccountAmount } from './rows/edit'
import { createAccountRow } from './rows/row'
import { onBarCodeEnter } from './rows/scan'
import { choose, cola, loaded } from './testBill'
import { ExpenseBillWorker, GatherBillWorker } from './workers/money'
import { AllotBillWorker, LoseBillWorker } from './workers/stock'
import { SaleBillWorker } from './workers/trade'

// With `spy`, the real functions stay in place and their calls are recorded. A function without a
// mocked answer therefore runs its real code.
vi.mock('@/server', { spy: true })
vi.mock('vant', () => ({
  showToast: vi.fn(),
  closeToast: vi.fn(),
  showConfirmDialog: vi.fn(),
  closeDialog: vi.fn(),
}))

/**
 * Returns the messages in the order they were shown. Loading toasts are left out, so that tests
 * can compare the whole list.
 */
const told = () =>
  vi.mocked(showToast).mock.calls.flatMap(([toast]) => {
    const { message, type } = toast as { message: string; type?: string }
    return type === 'loading' ? [] : [message]
  })
/**
 * Returns the bill of the latest save request, or undefined before the first one. A later save
 * replaces the result, so read it before saving again if the earlier request matters.
 */
const sent = () => vi.mocked(kvsaSaveBill).mock.lastCall?.[0]

/** The server returns this bill. */
const keeps = (bill: object) => vi.mocked(getBillEdit).mockResolvedValue({ bill } as never)

beforeEach(() => {
  // This forgets the recorded calls but not the mocked answers. The default answers are therefore
  // set again below, since a test may have replaced them.
  vi.clearAllMocks()
  vi.mocked(closeToast).mockReset()
  vi.mocked(kvsaSaveBill).mockResolvedValue(70)
  vi.mocked(getBillList).mockResolvedValue({ detail: [] } as never)
  Object.assign(lxapp, { system: {}, operator: { id: 5 }, promote: undefined, cache: {} })
})

/**
 * Returns a new sale that is ready to be saved: 2 pieces at 3 each, 6 in total. Several tests rely
 * on this total.
 */
async function sale() {
  const bill = loaded(SaleBillWorker, 15004)
  choose(bill, 'customer', 21, '福来便利店')
  choose(bill, 'stock_out', 31, '主仓库')
  await appendGridWare(bill, { ware: cola, quantity: 2 })
  return bill
}

test('the first fault in the order of the page is shown, and nothing is sent', async () => {
  lxapp.system = { bill_must_select_person: 1 }
  const bill = loaded(SaleBillWorker, 15004, { number: '' })
  const { controls } = bill
  // The order of this list is part of the test. Each save must report the fault of its entry, and
  // mending it lets the next save get as far as the following fault.
  const mend: [fault: string, mend: () => unknown][] = [
    ['请输入单据编号！', () => (controls.number.text = 'N2')],
    ['请选择往来单位！', () => choose(bill, 'customer', 21, '福来便利店')],
    ['请选择经手人！', () => choose(bill, 'person', 41, '王芳')],
    ['请选择仓库！', () => choose(bill, 'stock_out', 31, '主仓库')],
    ['运费支付金额不能大于运费金额！', () => (controls.expressdirpaysumto.text = '')],
    ['请输入明细数据！', () => appendGridWare(bill, { ware: cola, quantity: 1 })],
  ]
  // No freight is entered, so a freight payment of 5 is too high. It is set before the first save,
  // yet must stay unreported until the four faults before it are mended.
  controls.expressdirpaysumto.text = '5'
  for (const [fault, cure] of mend) {
    await btnDraftClick(bill)
    expect(told().at(-1)).toBe(fault)
    await cure()
  }
  expect(kvsaSaveBill).not.toHaveBeenCalled()

  void btnDraftClick(bill)
  await vi.waitFor(() => expect(sent()).toMatchObject({ billstate: 2, number: 'N2' }))
  expect(sent()?.summary).toBe('销售【】等给【】:')
})

test('a sale is sent with its rows, charges, discount, payment and freight', async () => {
  const bill = await sale()
  const { controls } = bill
  controls.chargesumto.text = '1.5'
  controls.prefersumto.text = '0.5'
  onBasicBlur(bill, 'prefersumto')
  // The goods cost 2 × 3 = 6. The charge adds 1.5 and the discount takes off 0.5, which gives 7.
  expect(bill.totals.billsumto).toBe(7)
  choose(bill, 'express', 51, '快运')
  choose(bill, 'express_account', 11, '现金')
  controls.expresssumto.text = '8'
  controls.expressdirpaysumto.text = '6'
  btnChangePayClick(bill)
  expect(controls.payment.text).toBe('现金')

  void btnOverClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalled())
  expect(sent()).toMatchObject({
    billid: 0,
    billstate: 1002,
    client_id: 21,
    stock_out_id: 31,
    billsumto: 7,
    paysumto: 7,
    balancesumto: 0,
    settle: [{ sumto: 7 }],
  })
  // The goods, the charge, the discount, the payment and the freight payment travel as rows of one
  // list, told apart by `orientation`. The last row holds the 6 that is paid for freight, not the
  // full freight of 8.
  const rows = sent()?.detail as { orientation: number; account_id?: number; sumto: number }[]
  expect(rows.map((row) => [row.orientation, row.account_id, row.sumto])).toEqual([
    [1002, undefined, 6],
    [1104, 12, 1.5],
    [1102, 13, 0.5],
    [1101, 11, 7],
    [1105, 11, 6],
  ])
})

test.each([
  ['is shown first, and the next tap posts the bill', btnOverClick, 1002],
  ['is shown first, and the next tap approves the bill', btnCheckClick, 4],
  ['is saved in a draft immediately', btnDraftClick, 2],
])('a new price that arrives while a save is waiting %s', async (_, save, billstate) => {
  const bill = await sale()
  const [retail] = cola.price!
  // This price belongs to customer 22, who is chosen below. With it, the 2 pieces cost 4 instead
  // of 6.
  const special = { ...retail, pricetype: 6, basic_id: 22, price: 2 }
  bill.wares[0].ware = { ...cola, price: [retail, special] }
  btnChangePayClick(bill)
  let arrive = () => {}
  // The promise stays open until the test calls `arrive`, which controls when the new prices come
  // in. The cache returns no record, so the price of 2 can only come from the goods in the row.
  const renew = () => new Promise<void>((resolve) => (arrive = resolve))
  lxapp.cache = { [KVS_BASICTYPE_WARE]: { renew, value: () => undefined } } as never
  onBasicSelected(bill, 'customer', { id: 22, name: '永辉' })

  // The save has to start before `arrive` is called, otherwise it would not be waiting for the
  // prices. `arrive` does nothing until `renew` has been called.
  const saved = save(bill)
  arrive()
  // Posting and approving stop at the first tap, so that the user sees the new total of 4 before
  // it is final. A draft needs no second tap.
  if (save !== btnDraftClick) {
    await saved
    expect(told()).toEqual(['价格已按客户更新！', '价格已按客户更新！'])
    expect(bill.totals).toMatchObject({ billsumto: 4, paysumto: 4 })
    expect(kvsaSaveBill).not.toHaveBeenCalled()
    void save(bill)
  }
  await vi.waitFor(() => expect(sent()).toMatchObject({ billstate, billsumto: 4, paysumto: 4 }))
})

test('a refused save keeps the bill open, and a second tap during a save does nothing', async () => {
  const bill = await sale()
  let refuse = (_: Error) => {}
  vi.mocked(kvsaSaveBill).mockReturnValue(new Promise((_, reject) => (refuse = reject)))
  const first = btnOverClick(bill)
  // The first save is still pending here. Awaiting the second tap also proves that it returns by
  // itself, as nothing has settled the request yet.
  await btnOverClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalledTimes(1))
  refuse(new Error('单据编号已存在！'))
  await first
  expect(told()).toEqual(['单据编号已存在！'])
  expect(bill.form).toMatchObject({ isOpen: true, busy: false })
  expect(bill.wares).toHaveLength(1)
})

test('a refused sale is not mistaken for a sale of another phone with the same number', async () => {
  const bill = await sale()
  // The listed bill has the same number and creator, but a total of 7 instead of 6. The refusal is
  // a plain `Error` and not `NoAnswer`, so the bill must not take over the id 66.
  const row = { id: 66, number: 'N1', creator_id: 5, createtime: formatStamp(1e9), billsumto: 7 }
  vi.mocked(getBillList).mockResolvedValue({ detail: [row] } as never)
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(new Error('单据编号已存在！'))
  await btnOverClick(bill)
  expect(told()).toEqual(['单据编号已存在！'])
  expect(bill.billid).toBe(0)
})

test('if the page is closed during a save, the success message names the bill', async () => {
  const bill = await sale()
  vi.mocked(kvsaSaveBill).mockImplementationOnce(async () => {
    // The page closes while the request is under way. The user may be looking at something else by
    // then, so the message has to say which bill was saved.
    bill.form.isOpen = false
    return 70
  })
  void btnOverClick(bill)
  await vi.waitFor(() => expect(told()).toEqual(['销售单N1保存成功！']))
})

/** An unconfirmed sale. `change` contains what is different in the bill on the server. */
async function lostSale(change: object, send = btnOverClick) {
  const bill = await sale()
  // `NoAnswer` leaves open whether the server has saved the bill. The next attempt has to find out
  // first, or the sale could be stored twice.
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(new NoAnswer('网络连接失败'))
  await send(bill)
  expect(told()).toEqual(['网络连接失败'])
  // Without a `change`, this entry counts as the lost sale. `change` goes into both the list entry
  // and the full bill, because a new attempt may compare either of them.
  const row = { id: 66, number: 'N1', creator_id: 5, createtime: formatStamp(1e9), ...change }
  vi.mocked(getBillList).mockResolvedValue({ detail: [row] } as never)
  keeps({ ...sent(), ...change })
  return bill
}

// After the change come the number of questions, the last message and the `billid` of each save
// request. `[0]` is only the lost request, while `[0, 0]` means that the sale was sent again as a
// new bill. That happens for creator 6, because the operator is 5. The total '-6.00' still matches
// the 6 that was sent, but 7 does not, so the user is asked.
test.each([
  ['is there', {}, 0, '保存成功！', [0]],
  ['was saved, and the server has filled in fields', { memo: 'x' }, 0, '保存成功！', [0]],
  ['was saved, and the server has changed its state', { billstate: 6 }, 0, '保存成功！', [0]],
  ['was saved, and then cancelled by others', { billstate: 1001 }, 0, '此单据已被他人修改！', [0]],
  ['may be another bill with the same number', { createtime: '' }, 1, '网络连接失败', [0]],
  ['may be a bill of another phone from the same second', { billsumto: 7 }, 1, '网络连接失败', [0]],
  [
    'was saved, and the server has formatted the total',
    { billsumto: '-6.00' },
    0,
    '保存成功！',
    [0],
  ],
  ['was not saved', { creator_id: 6 }, 0, '保存成功！', [0, 0]],
])(
  'a second attempt after an unconfirmed posting that %s',
  async (_, change, questions, words, ids) => {
    const bill = await lostSale(change)
    // A rejected dialog means that the user cancels. Nothing is sent then, and the network failure
    // remains the last message.
    vi.mocked(showConfirmDialog).mockRejectedValue(undefined)
    await btnOverClick(bill)
    expect(showConfirmDialog).toHaveBeenCalledTimes(questions)
    expect(told().at(-1)).toBe(words)
    expect(vi.mocked(kvsaSaveBill).mock.calls.map(([{ billid }]) => billid)).toEqual(ids)
  },
)

test('changes after an unconfirmed save are added to a draft, but reported as not saved for a posted bill', async () => {
  const draft = await lostSale({}, btnDraftClick)
  draft.controls.memo.text = '急'
  void btnOverClick(draft)
  // The lost draft was found on the server as bill 66, so the memo is saved into that bill instead
  // of a second one.
  await vi.waitFor(() => expect(sent()).toMatchObject({ billid: 66, memo: '急' }))

  // `lostSale` expects the network failure to be the only message so far, so the toasts of the
  // first half have to be forgotten.
  vi.mocked(showToast).mockClear()
  const posted = await lostSale({})
  posted.controls.memo.text = '急'
  void btnOverClick(posted)
  await vi.waitFor(() => expect(told().at(-1)).toBe('上次提交已成功，之后的修改未保存！'))
})

/** A draft of a receipt that was opened and changed on this page. */
function openedDraft() {
  const [client_id, client] = [21, { id: 21 }]
  const draft = { id: 9, billstate: 2, billsumto: 6, paysumto: 0, client_id, client }
  const bill = loaded(GatherBillWorker, 15006, draft)
  bill.accounts = [createAccountRow({ id: 61, name: '现金' })]
  // The loaded draft has a total of 6 and the page now has 8. The tests below use the loaded bill
  // as the state on the server.
  setAccountAmount(bill, bill.accounts[0], 8)
  return bill
}

// Payments that others have recorded do not conflict with saving the draft. A different total,
// carrier, freight, date or position of the goods would be overwritten, so the user has to decide.
test.each([
  ['nothing', {}, 0],
  ['what was paid', { paysumto: 6, balancesumto: 2 }, 0],
  ['the amount', { billsumto: 7 }, 1],
  ['carrier and freight', { express_id: 51, expresssumto: 20 }, 1],
  ['a date', { paydate: 1e9 }, 1],
  ['the position of its goods', { detail: [{ ware_id: 1, position_out_id: 4 }] }, 1],
])(
  'saving a draft asks whether to overwrite only if needed: others have changed %s',
  async (_, change, questions) => {
    const bill = openedDraft()
    keeps({ ...bill.data.bill, ...change })
    vi.mocked(showConfirmDialog).mockRejectedValue(undefined)
    await btnOverClick(bill)
    expect(showConfirmDialog).toHaveBeenCalledTimes(questions)
    // The user cancels the dialog, so a question means no request: 1 - 1 = 0. Without a question,
    // the draft is sent once.
    expect(kvsaSaveBill).toHaveBeenCalledTimes(1 - questions)
  },
)

test('an unconfirmed posting of a draft is recognised, even if the server has filled in fields', async () => {
  const draft = { id: 9, billstate: 2, stock_out_id: 31, stock_out: { id: 31, name: '主仓库' } }
  const bill = loaded(LoseBillWorker, 15009, draft)
  await appendGridWare(bill, { ware: cola, quantity: 2 })
  // The server still has the draft as it was loaded, so the first attempt finds no change by
  // others and is sent.
  keeps(bill.data.bill!)
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(new NoAnswer('网络连接失败'))
  await btnOverClick(bill)
  const { detail, ...posted } = sent()!
  // The server now has the posted bill, with a tax and discounts that the request did not contain
  // in this form. These additions must not look like a change by someone else, and the bill must
  // not be sent twice.
  keeps({ ...posted, deftax: '0.00', detail: detail.map((row) => ({ ...row, discount: 100 })) })
  void btnOverClick(bill)
  await vi.waitFor(() => expect(told().at(-1)).toBe('保存成功！'))
  expect(kvsaSaveBill).toHaveBeenCalledOnce()
})

test('if the page is closed before a change by others is found, the user is told that the draft was not saved', async () => {
  const bill = openedDraft()
  vi.mocked(getBillEdit).mockImplementation(async () => {
    // The page closes while the bill is being compared with the server, where the total is now 7
    // instead of 6. A toast still has to report the conflict, and the draft must not be sent.
    bill.form.isOpen = false
    return { bill: { ...bill.data.bill, billsumto: 7 } } as never
  })
  await btnDraftClick(bill)
  expect(told()).toEqual(['此单据已被他人修改！'])
  expect(kvsaSaveBill).not.toHaveBeenCalled()
})

test('a user without access to the bill list can send an unconfirmed bill again with a new number', async () => {
  const bill = await lostSale({})
  // Without the list, it cannot be checked whether the first request arrived. The user confirms
  // the question, and the sale is sent as a new bill under the number N2.
  vi.mocked(getBillList).mockRejectedValue(new Error('您没有使用此功能的权限！'))
  vi.mocked(getNumber).mockResolvedValue('N2')
  vi.mocked(showConfirmDialog).mockResolvedValue('confirm')
  // The second request gets no answer either, so the third tap has to look for the bill again.
  vi.mocked(kvsaSaveBill).mockRejectedValueOnce(new NoAnswer('网络连接失败'))
  await btnOverClick(bill)
  expect(sent()).toMatchObject({ billid: 0, number: 'N2' })

  // From now on the bill is looked up by its new number.
  vi.mocked(getBillList).mockResolvedValue({ detail: [] } as never)
  void btnOverClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalledTimes(3))
  expect(getBillList).toHaveBeenLastCalledWith(expect.objectContaining({ searchstr: 'N2' }))
})

test('goods that are scanned while a new bill is loading are added to it', async () => {
  const bill = new SaleBillWorker(new Form(), { billtype: 15004 })
  let answer = (_: object) => {}
  // The bill stays in loading until `answer` is called, so the barcode is entered before there is
  // a bill to add goods to.
  vi.mocked(getBillEdit).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)) as never)
  vi.mocked(searchBasic).mockResolvedValue({ basic: cola } as never)
  void loadData(bill)
  bill.controls.inputbarcode.text = '690'
  const scanned = onBarCodeEnter(bill)
  // The field is emptied at once, not after the bill has loaded, so that the next barcode can be
  // entered.
  expect(bill.controls.inputbarcode.text).toBe('')
  answer({ bill: { id: 0, billstate: 1, detail: [] }, plug: {} })
  await scanned
  expect(bill.wares).toMatchObject([{ ware: { id: 1 }, quantity: 1 }])
})

test('goods that were scanned during a refused save stop the next save', async () => {
  const bill = await sale()
  vi.mocked(kvsaSaveBill).mockImplementationOnce(async () => {
    // The scan ends while the save is still running, and its goods are not added. It stays behind
    // as a failed lookup, which the second tap reports instead of sending the bill.
    await onBarCodeEnter(bill, '690')
    throw new Error('库存不足！')
  })
  await btnOverClick(bill)
  await btnOverClick(bill)
  expect(told()).toEqual(['库存不足！', '1项未加入，请重试或忽略！'])
  expect(kvsaSaveBill).toHaveBeenCalledTimes(1)
})

test('a save waits for scanned goods and is not sent without them', async () => {
  const bill = await sale()
  vi.mocked(searchBasic).mockRejectedValueOnce(new Error('服务器繁忙'))
  void onBarCodeEnter(bill, '690')
  await btnOverClick(bill)
  expect(told()).toEqual(['1项未加入，请重试或忽略！'])
  expect(kvsaSaveBill).not.toHaveBeenCalled()
  const { lookups } = bill.form
  expect(lookups.failed).toMatchObject([{ name: '条码 690', fault: '服务器繁忙' }])
  // Removing the failed entry is how the user ignores it. Until then, it would block the next save
  // as well.
  lookups.remove(lookups.failed[0])

  vi.mocked(searchBasic).mockResolvedValue({ basic: { ...cola, id: 2 } } as never)
  // The save starts while this scan is still searching. The request must contain both goods, and
  // the id 2 tells the scanned ones from the row that was already there.
  void onBarCodeEnter(bill, '691')
  void btnOverClick(bill)
  await vi.waitFor(() => expect(sent()?.detail).toMatchObject([{ ware_id: 1 }, { ware_id: 2 }]))
})

test('rows of a transfer without a store get the stores from the head of the bill', async () => {
  const bill = loaded(AllotBillWorker, 15017)
  // The row is added before the stores are chosen, so it has none of its own. They have to be
  // filled in by the time the bill is sent.
  await appendGridWare(bill, { ware: cola, quantity: 1 })
  choose(bill, 'stock_in', 32, '门店仓')
  choose(bill, 'stock_out', 31, '主仓库')
  void btnDraftClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalled())
  expect(sent()?.detail).toMatchObject([{ stock_in_id: 32, stock_out_id: 31, quantity: 1 }])
})

test('an expense without a partner has to be paid in full', async () => {
  const bill = loaded(ExpenseBillWorker, 15008)
  bill.accounts = [
    createAccountRow({ id: 61, name: '房租' }),
    createAccountRow({ id: 62, name: '水电' }),
  ]
  // In floating point, 33.3 + 66.6 gives 99.89999999999999. The payments of 50 and 49.9 must still
  // count as payment in full.
  setAccountAmount(bill, bill.accounts[0], 33.3)
  setAccountAmount(bill, bill.accounts[1], 66.6)
  await btnDraftClick(bill)
  expect(told()).toEqual(['不填写收款单位，必须填入付款账户!'])

  bill.payment = [
    { account: { id: 11 }, sumto: 50 },
    { account: { id: 14 }, sumto: 49.9 },
  ]
  // The payments were assigned directly, so the totals have to be recalculated before the bill is
  // saved.
  bill.calcSumTo()
  void btnDraftClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalled())
})

// The loaded receipt assigns its 10 to one sale. If the amount stays 10, this assignment is sent
// unchanged. With 12 it no longer fits the amount, so no settled rows are sent.
test.each([
  [10, [{ settle_billtype: 15004, settle_bill_id: 7, sumto: 10 }]],
  [12, []],
])('a receipt over 10 that is changed to %d settles %j', async (sumto, settle) => {
  const bill = loaded(GatherBillWorker, 15006, {
    id: 9,
    billstate: 2,
    billsumto: 10,
    client_id: 21,
    client: { id: 21, name: '福来便利店' },
    detail: [{ orientation: 1103, account: { id: 11, name: '现金' }, sumto: 10 }],
    settle: [{ settle_billtype: 15004, settle_bill_id: 7, sumto: 10 }],
  })
  setAccountAmount(bill, bill.accounts[0], sumto)
  // The server returns the bill as it was loaded, so that no question about changes by others
  // holds up the save.
  keeps(bill.data.bill!)
  void btnOverClick(bill)
  await vi.waitFor(() => expect(kvsaSaveBill).toHaveBeenCalled())
  expect(sent()?.settle).toEqual(settle)
})
