/*
 * Fills the seeded receipt templates with the print data of sample bills and checks the resulting
 * text. `receiptOf` joins the two sides: it picks the template by bill type and hands it to
 * `fillReceipt` together with the packaged bill. The tests load a bill, give it rows and then look
 * for unfilled fields or a wrong paid amount.
 */
import { expect, test } from 'vitest'
import * as bills from '@/bill'
import { packagePrint } from '@/bill/printRecord'
import { setAccountAmount } from '@/bill/rows/edit'
import { createAccountRow, createGoodsRow } from '@/bill/rows/row'
import { cola, loaded } from '@/bill/testBill'
import { fillReceipt } from '@/bridges/receipt'
import type { BillView } from '@/screens/bills/views'
import { receiptTemplate } from './seed/templates'

const receiptOf = (bill: bills.BaseBill) =>
  fillReceipt(receiptTemplate(`mobile_print_${bill.billtype}`, '福来')!, packagePrint(bill, true))

test.each<[number, BillView['worker']]>([
  [15001, bills.BuyBillWorker],
  [15002, bills.BuyBackBillWorker],
  [15003, bills.PayBillWorker],
  [15004, bills.SaleBillWorker],
  [15005, bills.SaleBackBillWorker],
  [15006, bills.GatherBillWorker],
  [15007, bills.RechargeBillWorker],
  [15008, bills.ExpenseBillWorker],
  [15009, bills.LoseBillWorker],
  [15010, bills.GetBillWorker],
  [15017, bills.AllotBillWorker],
  [15020, bills.IncomeBillWorker],
  [15023, bills.CardChangeBillWorker],
])('a bill of type %d has all fields of its receipt template', (billtype, Worker) => {
  const bill = loaded(Worker, billtype)
  // Bills whose grid has an `accounttype` column take account rows, the others goods, so that the
  // template's row fields have something to show.
  if ('accounttype' in bill.grid) bill.accounts = [createAccountRow({ id: 1, name: '现金' })]
  else bill.wares = [createGoodsRow({ ware: cola })]
  // A brace left in the text means that the bill supplied no value for a field of the template.
  expect(receiptOf(bill)).not.toContain('{')
})

test.each([
  [15006, bills.GatherBillWorker, '收款金额：95'],
  [15003, bills.PayBillWorker, '付款金额：95'],
])(
  'the paid amount on a receipt of type %d does not include the discount',
  (type, Worker, paid) => {
    const bill = loaded<bills.BaseBill>(Worker, type)
    bill.accounts = [createAccountRow({ id: 1, name: '现金' })]
    bill.controls.prefersumto.text = '5'
    setAccountAmount(bill, bill.accounts[0], 95)
    // The line break after the number keeps 950 or 95.5 from matching.
    expect(receiptOf(bill)).toContain(`${paid}<BR>`)
  },
)
