import { S2I } from '@/core/comDriver'
import { BILL_STATE_DRAFT } from '@/core/constants'
import { says } from '@/core/says'
import { getBillEdit } from '@/server'
import type { BillFields, BillPacket, BillRecord, MoneyDetail, WareFields } from '@/server/contract'
import type { BaseBill } from './BaseBill'

/** What people write on a bill; all else of its record may change by itself. */
const written: ('detail' | keyof BillFields | keyof WareFields | keyof MoneyDetail)[] = [
  ...(['number', 'createtime', 'client_id', 'person_id', 'branch_id'] as const),
  ...(['stock_in_id', 'stock_out_id', 'receiveaddress', 'summary', 'comment', 'memo'] as const),
  ...(['billsumto', 'detail', 'ware_id', 'prop_value_id', 'unitno', 'blocknumber'] as const),
  ...(['account_id', 'quantity', 'sumto', 'discountsumto', 'taxation'] as const),
]
const contentOf = (bill: BillRecord | BillPacket = {} as BillRecord): unknown =>
  JSON.parse(JSON.stringify(bill, written))

/** Whether the server's bill is the one that was sent, in what people write on it. */
export async function isAsSent(packet: BillPacket) {
  const { billtype, billid } = packet
  const { bill } = await getBillEdit({ billtype, billid })
  return says(contentOf(bill), contentOf(packet))
}

/** Whether a draft says neither what was opened here nor what was sent from here: somebody else has changed it. */
export async function isChangedElsewhere({ billtype, billid, data, sent }: BaseBill) {
  if (!billid) return false
  const { bill } = await getBillEdit({ billtype, billid })
  const known = [data.bill, ...sent].map(contentOf)
  return (
    S2I(bill.billstate) === BILL_STATE_DRAFT && !known.some((own) => says(contentOf(bill), own))
  )
}
