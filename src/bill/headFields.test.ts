/*
 * Checks how a change to one field in the head of a bill spreads to the delivery address, the
 * summary, the stores of the goods rows and the ids that are sent. Most tests load a record into a
 * bill worker, pick a value through `onBasicSelected`, then compare the text in the controls with
 * the packet from `packageData`. Both are checked because the user sees the first and the server
 * receives the second.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runAction } from '@/actions'
import {
  ACTION_CUSTOMER_ADD,
  ACTION_CUSTOMER_EDIT,
  KVS_BILLTYPE_ALLOT,
  KVS_BILLTYPE_GATHER,
  KVS_BILLTYPE_SALE,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { packageData } from './packet'
import { onBasicSelect, onBasicSelected, onLabelClick } from './headFields'
import { choose, cola, loaded } from './testBill'
import { GatherBillWorker } from './workers/money'
import { AllotBillWorker } from './workers/stock'
import { SaleBillWorker } from './workers/trade'

// `lxapp` is one object shared by all tests, so what one test leaves in these two fields must not
// reach the next.
beforeEach(() => Object.assign(lxapp, { cache: {}, promote: undefined }))

// With `spy`, the real actions keep working while their calls are recorded.
vi.mock('@/actions', { spy: true })

const sale = (record: object) => loaded(SaleBillWorker, KVS_BILLTYPE_SALE, record)

test('choosing another customer clears the delivery address but keeps the member card', () => {
  const card = { id: 5, name: '金卡' }
  const bill = sale({ card, client_id: 21, client: { id: 21, name: '福来' }, receivetel: '139' })
  const pickClient = (id: number) => onBasicSelected(bill, 'customer', { id, name: '' })
  // The id equals the loaded one, so the address is not touched. Picking 22 next passes an empty
  // contact, which blanks each address field.
  pickClient(21)
  expect(bill.controls.receive.text).toBe('139')
  pickClient(22)
  expect(bill.controls.receive.text).toBe('')
  expect(packageData(bill, 2)).toMatchObject({ card_id: 5, receivetel: '', receiveaddress: '' })
})

test('if the user picks a wrong customer and then the right one again, the saved delivery address is back', async () => {
  const bill = sale({ client_id: 21, client: { id: 21, name: '福来' }, receivetel: '139' })
  onBasicSelected(bill, 'customer', { id: 22, name: '鑫源' })
  lxapp.openPage = async () => ({ success: true, data: [{ tel: '137', company: '鑫源商行' }] })
  await onBasicSelect(bill, 'receive')
  expect(bill.controls.receive.text).toBe('鑫源商行  137')
  onBasicSelected(bill, 'customer', { id: 21, name: '福来' })
  // Customer 21 is the `client_id` of the loaded record, so the address is copied from there. The
  // record has no company, so '' replaces 鑫源商行.
  expect(bill.controls.receive.text).toBe('139')
  expect(packageData(bill, 2)).toMatchObject({ receivetel: '139', receivecompany: '' })
})

// The new name contains `$&`, which `replace` would expand to the matched text if it were given a
// string instead of a function. In the second case the summary holds 老福 while the field says 福来,
// so only the pattern can find the name.
test.each([
  ['the partner', '福来要【可乐】等给【福来】:急', '福来要【可乐】等给【$&记】:急'],
  ['a partner who had another name then', '销售【可乐】等给【老福】:', '销售【可乐】等给【$&记】:'],
  [
    'nobody if it named nobody before',
    '销售【可乐】等给【】:【急】',
    '销售【可乐】等给【】:【急】',
  ],
])('after another customer is chosen, the summary names %s', (_, before, after) => {
  const client = { id: 21, name: '福来' }
  const bill = sale({ billstate: 2, client_id: 21, client, summary: before })
  onBasicSelected(bill, 'customer', { id: 22, name: '$&记' })
  expect(packageData(bill, 2).summary).toBe(after)
})

// Without an old name, `renamePartnerInSummary` returns before it touches the text.
test('the first customer is not added to an existing summary', () => {
  const bill = sale({ billstate: 2, summary: '销售【可乐】等给【】:' })
  onBasicSelected(bill, 'customer', { id: 22, name: '福来' })
  expect(packageData(bill, 2).summary).toBe('销售【可乐】等给【】:')
})

test('when the store of a saved draft is changed, its goods move to the new store', () => {
  const detail = [{ orientation: 1002, ware: cola, ware_id: 1, stock_out_id: 7, quantity: 1 }]
  const bill = sale({ stock_out_id: 7, stock_out: { id: 7, name: '主仓库' }, detail })
  onBasicSelected(bill, 'stock_out', { id: 8, name: '门店仓' })
  expect(packageData(bill, 2)).toMatchObject({ stock_out_id: 8, detail: [{ stock_out_id: 8 }] })
})

test('if the store of a transfer is changed, its goods stay in their store, and a message says so', () => {
  const detail = [{ orientation: 1002, ware: cola, ware_id: 1, stock_out_id: 7, quantity: 1 }]
  const stock_out = { id: 7, name: '主仓库' }
  const record = { stock_out_id: 7, stock_out, detail }
  const bill = loaded(AllotBillWorker, KVS_BILLTYPE_ALLOT, record)
  const showTip = vi.spyOn(bill.form, 'showTip')
  onBasicSelected(bill, 'stock_out', { id: 8, name: '门店仓' })
  expect(packageData(bill, 2)).toMatchObject({ stock_out_id: 8, detail: [{ stock_out_id: 7 }] })
  expect(showTip).toHaveBeenCalledWith('已添加的商品仍用原仓库，请在商品详情中修改！')
  // Forgets the first message, so that the last check covers only the return to store 7, where the
  // row still is.
  showTip.mockClear()
  onBasicSelected(bill, 'stock_out', stock_out)
  expect(showTip).not.toHaveBeenCalled()
})

// An id with an empty record counts as deleted, and id 0 as not chosen. The row with account 0 is
// therefore left out, and the total is 10, not 15.
test('the ids of deleted records are sent back unchanged; a missing id means that nothing is chosen', () => {
  const detail = [
    { orientation: 1103, account_id: 11, account: {}, sumto: 10 },
    { orientation: 1103, account_id: 0, account: {}, sumto: 5 },
  ]
  const receipt = (client_id: number) => {
    const bill = loaded(GatherBillWorker, KVS_BILLTYPE_GATHER, {
      client_id,
      client: {},
      detail,
    })
    choose(bill, 'person', 41, '王芳')
    return bill
  }
  expect(receipt(0).checkData(2)).toBe('请选择往来单位！')
  const bill = receipt(21)
  expect(bill.controls.customer.text).toBe('已删除')
  expect(bill.checkData(2)).toBeUndefined()
  const rows = [{ account_id: 11, sumto: 10 }]
  expect(packageData(bill, 2)).toMatchObject({ client_id: 21, billsumto: 10, detail: rows })
})

test('a tap on a label opens the chosen record, or a new one', async () => {
  // Keeps the real action from running, as only its arguments matter here.
  vi.mocked(runAction).mockResolvedValue(undefined)
  const bill = sale({})
  await onLabelClick(bill, 'customer')
  choose(bill, 'customer', 21, '福来')
  await onLabelClick(bill, 'customer')
  // The number refers to no type of record, so this tap adds no third call.
  await onLabelClick(bill, 'number')
  expect(vi.mocked(runAction).mock.calls).toEqual([
    [ACTION_CUSTOMER_ADD, { basicid: undefined }],
    [ACTION_CUSTOMER_EDIT, { basicid: 21 }],
  ])
})
