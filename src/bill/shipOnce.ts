import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { newSince, says } from '@/core/says'
import { getBillEdit, plqCenterOrderSend } from '@/server'
import type { BillRecord, OrderSendDetail, WareDetail } from '@/server/contract'
import type { BillForm } from './BaseBill'
import type { Carrier } from './shipping'

/** Sends rows of an order out of stock as one delivery, and not twice where an answer was lost. */
export const shipOnce = (
  form: Pick<BillForm, 'sendOnce'>,
  order: BillRecord,
  detail: OrderSendDetail[],
  { express_id, express_no }: Carrier,
) =>
  form.sendOnce({
    kind: 'shipment',
    sent: { detail, express_id, express_no },
    send: () => plqCenterOrderSend(order.id, detail, express_id, express_no),
    find: () => findDelivery(order, detail),
  })

/** The new delivery of one's own with just these rows. One with others may be it, as the server has changed it. */
async function findDelivery({ billtype, id, out }: BillRecord, detail: OrderSendDetail[]) {
  const { bill } = await getBillEdit({ billtype, billid: id })
  const own = newSince(out, bill.out).filter(
    ({ creator_id }) => S2I(creator_id) === S2I(lxapp.operator?.id),
  )
  const sent = detail.map((row) => [row.detail_id, row.stock_id, row.batch_id, row.quantity])
  const found = own.find((delivery) => says(rowsOf(delivery), sent))
  return found?.id ?? (own.length ? 'unsure' : false)
}

const rowsOf = ({ detail = [] }: BillRecord) =>
  (detail as WareDetail[]).map((row) => [
    row.order_detail_id,
    row.stock_out_id,
    row.batch_id,
    row.quantity,
  ])
