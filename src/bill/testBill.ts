import type { Ware } from '@/trade'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import { Form } from '@/framework'
import type { BaseBill, BillForm } from './BaseBill'
import type { BillParam, LoadedBill } from './BillState'
import { fillControls, initData } from './open'

export const cola: Ware = {
  id: 1,
  name: '可乐',
  code: 'K1',
  unitname: '罐',
  price: [{ prop_value_id: '', unitno: 0, pricetype: 2, basic_id: 0, price: 3 }],
}

const plug = { now: 1e9, ACCOUNT_CASH_ID: 11, ACCOUNT_CHARGE_ID: 12, ACCOUNT_PREFER_ID: 13 }

type Worker<Bill> = new (form: BillForm, param: BillParam) => Bill

/**
 * Creates a bill for a test, as if the server had returned `record`, but without calling `showData`. `Worker` is the
 * class of this kind of bill.
 */
export function loaded<Bill extends BaseBill>(
  Worker: Worker<Bill>,
  billtype: number,
  record: object = {},
) {
  lxapp.event ??= new Event()
  const bill = new Worker(new Form(), { billtype })
  const defaults = { billstate: 1, number: 'N1', createtime: 1e9, detail: [] }
  initData(bill, { bill: { ...defaults, ...record }, plug } as unknown as LoadedBill)
  fillControls(bill)
  bill.calcSumTo()
  return bill
}

/** Puts a record, e.g. a customer, into a field of the bill. Updates nothing else. */
export const choose = (bill: BaseBill, key: keyof BaseBill['controls'], id: number, name: string) =>
  Object.assign(bill.controls[key], { text: name, value: { id, name } })
