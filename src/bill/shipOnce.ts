import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { addedEntries, contains } from '@/core/compareRecords'
import type { Timestamped } from '@/framework'
import { getBillEdit, plqCenterOrderSend } from '@/server'
import type { BillRecord, OrderSendDetail } from '@/server/contract'
import type { BillForm } from './BaseBill'
import type { Carrier } from './shipping'

/** Ships rows of an order as one delivery, but not a second time if a response was lost. */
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
 * Looks for a new delivery by the current user with exactly these rows. If the user's new deliveries all have other rows,
 * the result is 'unsure', because the server may have changed the rows.
 */
async function findSentDelivery({ billtype, id, out }: BillRecord, detail: OrderSendDetail[]) {
  const { bill } = await getBillEdit({ billtype, billid: id })
  const ownDeliveries = addedEntries(out, bill.out).filter(
    ({ creator_id }) => S2I(creator_id) === S2I(lxapp.operator?.id),
  )
  const rows = detail.map(({ detail_id, stock_id, batch_id, quantity }) => {
    return { order_detail_id: detail_id, stock_out_id: stock_id, batch_id, quantity }
  })
  const sameDelivery = ownDeliveries.find((delivery) => contains(delivery.detail, rows))
  if (sameDelivery) return sameDelivery.id
  return ownDeliveries.length ? 'unsure' : false
}
