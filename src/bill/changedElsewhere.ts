import { S2I } from '@/core/comDriver'
import { getBillEdit } from '@/server'
import type { BillFields, BillRecord, MoneyDetail, WareFields } from '@/server/contract'
import type { BaseBill } from './BaseBill'

/** What people write on a bill; all else of its record may change by itself. */
const written: ('detail' | keyof BillFields | keyof WareFields | keyof MoneyDetail)[] = [
  ...(['number', 'createtime', 'client_id', 'person_id', 'branch_id'] as const),
  ...(['stock_in_id', 'stock_out_id', 'receiveaddress', 'summary', 'comment', 'memo'] as const),
  ...(['billsumto', 'detail', 'ware_id', 'prop_value_id', 'unitno', 'blocknumber'] as const),
  ...(['account_id', 'quantity', 'sumto', 'discountsumto', 'taxation'] as const),
]
const contentOf = (record?: BillRecord) => JSON.stringify(record, written)

/** Whether somebody has changed a draft elsewhere since it was opened here. */
export async function isChangedElsewhere({ billtype, billid, billstate, data, sent }: BaseBill) {
  // After a try without an answer it may be what was sent from here.
  if (!billid || sent) return false
  const { bill } = await getBillEdit({ billtype, billid })
  return S2I(bill.billstate) === billstate && contentOf(bill) !== contentOf(data.bill)
}
