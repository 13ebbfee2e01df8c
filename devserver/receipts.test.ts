import { expect, test } from 'vitest'
import * as bills from '@/bill'
import { packagePrint } from '@/bill/printRecord'
import { createAccountRow, createGoodsRow } from '@/bill/rows/row'
import { cola, loaded } from '@/bill/testBill'
import { fillReceipt } from '@/bridges/receipt'
import type { BillView } from '@/screens/bills/views'
import { receiptTemplate } from './seed/templates'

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
  if ('accounttype' in bill.grid) bill.accounts = [createAccountRow({ id: 1, name: '现金' })]
  else bill.wares = [createGoodsRow({ ware: cola })]
  const template = receiptTemplate(`mobile_print_${billtype}`, '福来')!
  expect(fillReceipt(template, packagePrint(bill, true))).not.toContain('{')
})
