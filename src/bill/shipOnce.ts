import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { addedEntries, hasSentFields } from '@/core/compareRecords'
import type { WithChangeCount } from '@/framework'
import { getBillEdit, plqCenterOrderSend } from '@/server'
import type { BillRecord, OrderSendDetail } from '@/server/contract'
import type { BillForm } from './BaseBill'
import type { Carrier } from './shipping'

/** Ships rows of an order as one delivery. After a lost response, a retry first checks whether the delivery exists. */
export const shipOnce = (
  form: Pick<BillForm, 'sendOnce'>,
  order: WithChangeCount<BillRecord>,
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
 * Looks for the sent delivery among those that the current user has made since the order was loaded. Returns false if
 * there are none, and 'unsure' if none of them has the sent rows.
 */
async function findSentDelivery(
  { billtype, id, out: earlierDeliveries }: BillRecord,
  detail: OrderSendDetail[],
) {
  const { bill: currentOrder } = await getBillEdit({ billtype, billid: id })
  const newDeliveries = addedEntries(earlierDeliveries, currentOrder.out)
  const ownDeliveries = newDeliveries.filter(
    ({ creator_id }) => S2I(creator_id) === S2I(lxapp.operator?.id),
  )
  // Convert the sent rows to the field names of loaded deliveries.
  const expectedRows = detail.map(({ detail_id, stock_id, batch_id, quantity }) => {
    return { order_detail_id: detail_id, stock_out_id: stock_id, batch_id, quantity }
  })
  const sameDelivery = ownDeliveries.find((delivery) =>
    hasSentFields(delivery.detail, expectedRows),
  )
  if (sameDelivery) return sameDelivery.id
  return ownDeliveries.length ? 'unsure' : false
}
