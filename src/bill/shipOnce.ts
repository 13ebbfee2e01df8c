import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { addedEntries, hasSentFields } from '@/core/compareRecords'
import type { Timestamped } from '@/framework'
import { getBillEdit, plqCenterOrderSend } from '@/server'
import type { BillRecord, OrderSendDetail } from '@/server/contract'
import type { BillForm } from './BaseBill'
import type { Carrier } from './shipping'

/** Ships rows of an order as one delivery. If the response got lost, a retry first looks for the delivery. */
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
    find: () => findSentDelivery(order, detail),
  })

/**
 * Looks for the delivery that was just sent: one by the current user, with exactly these rows, that did not exist when
 * the order was loaded. Returns 'unsure' if the user's new deliveries all have other rows.
 */
async function findSentDelivery({ billtype, id, out }: BillRecord, detail: OrderSendDetail[]) {
  const { bill } = await getBillEdit({ billtype, billid: id })
  const newDeliveries = addedEntries(out, bill.out)
  const ownDeliveries = newDeliveries.filter(
    ({ creator_id }) => S2I(creator_id) === S2I(lxapp.operator?.id),
  )
  // The server returns these fields under other names than it receives them.
  const expectedRows = detail.map(({ detail_id, stock_id, batch_id, quantity }) => {
    return { order_detail_id: detail_id, stock_out_id: stock_id, batch_id, quantity }
  })
  const sameDelivery = ownDeliveries.find((delivery) =>
    hasSentFields(delivery.detail, expectedRows),
  )
  if (sameDelivery) return sameDelivery.id
  return ownDeliveries.length ? 'unsure' : false
}
