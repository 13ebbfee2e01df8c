/*
 * These tests fix the names and the shape of the print data, which templates depend on, and the
 * rule for when printing is allowed. One sale is packaged in both formats and compared with the
 * same header and rows.
 */
import { expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { checkCanPrint } from './print'
import { packagePrint } from './printRecord'
import { appendGridWare } from './rows/edit'
import { choose, cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

test('a sale has flat data for the receipt printer and lists for the print tool', async () => {
  Object.assign(lxapp, { tenant_app: { id: 1, app_name: '好又多商行' }, promote: undefined })
  const bill = loaded(SaleBillWorker, 15004)
  choose(bill, 'customer', 21, '福来便利店')
  Object.assign(bill.controls.customer.value!, { receivesumto: 120.5 })
  choose(bill, 'stock_out', 31, '主仓库')
  await appendGridWare(bill, { ware: cola, quantity: 3 })
  // Three cola at 3 make 9, all of it unpaid.
  const head = {
    平台名称: '好又多商行',
    单据状态: '待审核',
    单据金额: 9,
    未付金额: 9,
    应收款: 120.5,
  }
  // The row has no store of its own, so the name comes from the store chosen for the whole bill.
  const rows = [{ 商品名称: '可乐', 商品单位: '罐', 数量: 3, 税后金额: 9, 出库仓库: '主仓库' }]
  const unpaid = [{ 科目编号: '', 科目名称: '', 金额: 0 }]

  expect(packagePrint(bill, true)).toMatchObject({ ...head, 明细数据: rows, 支付数据: unpaid })
  // Here the header is wrapped in a list, and a member row exists even without a card.
  expect(packagePrint(bill, false)).toMatchObject({
    表头数据: [{ ...head, 客户: '福来便利店' }],
    明细数据_出库: rows,
    付款信息: unpaid,
    会员数据: [{ 会员卡号: '', 当前积分: 0 }],
    储值数据: [],
  })
})

// Only the setting 1 together with a state other than 1002 refuses, and exactly then one message
// is shown.
test.each([
  [0, 2, true],
  [1, 2, false],
  [1, 1002, true],
])(
  'with bill_over_print %i, a bill in state %i can be printed: %s',
  (bill_over_print, billstate, may) => {
    lxapp.system = { bill_over_print }
    const bill = loaded(SaleBillWorker, 15004, { billstate })
    const told = vi.spyOn(bill.form, 'showError').mockImplementation(() => {})
    expect(checkCanPrint(bill)).toBe(may)
    expect(told).toHaveBeenCalledTimes(may ? 0 : 1)
  },
)
