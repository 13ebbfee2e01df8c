import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { addedEntries, contains } from '@/core/compareRecords'
import type { Timestamped } from '@/framework'
import { getBillEdit, plqCenterOrderSend } from '@/server'
import type { BillRecord, OrderSendDetail } from '@/server/contract'
import type { BillForm } from './BaseBill'
import type { Carrier } from './shipping'

/** Sends rows of an order out of stock as one delivery, and not twice where an answer was lost. */
export const shipOnce = (
  form: Pick<BillForm, 'sendOnce'>,
  order: Timestamped<BillRecord>,
  detail: OrderSendDetail[],
  { express_id, express_no }: Carrier,
) =>
  form.sendOnce({
    target: `shipment${order.id}`,
    basedOn: order,
    content: { detail, express_id, express_no },
    send: () => plqCenterOrderSend(order.id, detail, express_id, express_no),
    find: () => findDelivery(order, detail),
  })

/** The new delivery of one's own with just these rows. One with others may be it, as the server has changed it. */
async function findDelivery({ billtype, id, out }: BillRecord, detail: OrderSendDetail[]) {
  const { bill } = await getBillEdit({ billtype, billid: id })
  const ownDeliveries = addedEntries(out, bill.out).filter(
    ({ creator_id }) => S2I(creator_id) === S2I(lxapp.operator?.id),
  )
  const rows = detail.map(({ detail_id, stock_id, batch_id, quantity }) => {
    return { order_detail_id: detail_id, stock_out_id: stock_id, batch_id, quantity }
  })
  return (
    ownDeliveries.find((delivery) => contains(delivery.detail, rows))?.id ??
    (ownDeliveries.length ? 'unsure' : false)
  )
}
