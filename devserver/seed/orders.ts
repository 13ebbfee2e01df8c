/*
 * Creates orders in the name of the staff and ships them. writeOrders builds each order from a few
 * goods, puts the customer's address on it and then pays or ships it until it has the wanted
 * state. shipAndDeliver also serves the orders of customers who sign in. writeOrders has to run
 * before customers without an address are added, since withAddress expects the chosen customer to
 * have one.
 */
import * as c from '@/core/constants'
import type { ClientLinker } from '@/core/session'
import { receiveFields } from '../customers/addresses'
import { goodsRowsOf, setDeliveryState, shipOrder, type Bill } from '../ledger'
import type { Company } from '../world'
import { staff } from './staff'
import type { BillWriter } from './writer'

/** Ships an order or a share of it, and then moves the delivery on to the given state. */
export function shipAndDeliver(
  { company, stores: [main], nextId }: BillWriter,
  order: Bill,
  billstate: number,
  share = 1,
) {
  // Rounding up keeps each ordered row in the delivery, even for a small share: half of 36, 6 and
  // 3 pieces is 18, 3 and 2.
  const detail = goodsRowsOf(order).map(
    ({ id, quantity, batch_id, blocknumber, productdate, expiredate }) => ({
      detail_id: id,
      stock_id: main,
      position_id: 0,
      ...{ batch_id, blocknumber, productdate, expiredate },
      quantity: Math.ceil(quantity * share),
    }),
  )
  const sender = { ...staff.li, time: order.createtime, nextId }
  const delivery = shipOrder(company, order, { detail, express_id: 0, express_no: '' }, sender)
  // Goes through the states one by one instead of jumping to the last. STOCKED changes nothing,
  // SENDED takes one step and OVER takes both, which relies on the constants rising in that order.
  for (const next of [c.BILL_STATE_SENDED, c.BILL_STATE_OVER])
    if (next <= billstate) setDeliveryState(company, delivery, next)
}

/** Sets the first address of the customer as the delivery address of an order. */
function withAddress(company: Company, order: Bill): Bill {
  const customer = company.records[c.KVS_BASICTYPE_CLIENT].find(({ id }) => id === order.client_id)
  const [address] = customer!.linker as ClientLinker[]
  return Object.assign(order, receiveFields(address))
}

/** Creates orders of several customers in every state: unpaid, partly paid and paid. */
export function writeOrders(writer: BillWriter) {
  const { company, sell, post, draft, partner, account } = writer
  const [plain, second, third] = company.records[c.KVS_BASICTYPE_WARE].filter(
    ({ useprop, uselifeactive }) => !useprop && !uselifeactive,
  )
  const batched = company.records[c.KVS_BASICTYPE_WARE].find((ware) => ware.uselifeactive)!

  const pay = (order: Bill, share: number, write = post) => {
    // The same rounded sum goes into accounts and settle, so the whole receipt is set against this
    // order. A share of 0.3 of 250 gives 75.
    const sumto = Math.round(order.billsumto * share)
    write(c.KVS_BILLTYPE_GATHER, 0, {
      client_id: order.client_id,
      accounts: [[account(c.ACCOUNT_TYPE_WEIXIN), sumto]],
      settle: [{ settle_billtype: order.billtype, settle_bill_id: order.id, sumto }],
    })
  }
  const order = (day: number, quantity: number, write = post, others = [second, third]) => {
    // The quantities of the other goods fall by place, 6 and then 3. A third one would get 0, so
    // pass two at most.
    const goods = [sell(plain, quantity), ...others.map((ware, place) => sell(ware, 6 - 3 * place))]
    const client_id = partner(c.CLIENT_TYPE_CUSTOMER)
    return withAddress(company, write(c.PLQ_ORDER_BILLTYPE, day, { client_id, goods }))
  }

  order(3, 2, draft).billstate = c.BILL_STATE_CANCEL
  // Passing draft to both calls leaves the order and its receipt unposted.
  pay(order(0, 12, draft), 1, draft)
  order(0, 24, draft)

  order(2, 48)
  order(1, 10, post, [batched])
  const begun = order(2, 36)
  shipAndDeliver(writer, begun, c.BILL_STATE_SENDED, 0.5)
  pay(begun, 0.5)
  const [packed, sent, received, dropped] = [20, 30, 40, 50].map((quantity) => order(1, quantity))
  shipAndDeliver(writer, packed, c.BILL_STATE_STOCKED)
  shipAndDeliver(writer, sent, c.BILL_STATE_SENDED)
  pay(sent, 1)
  shipAndDeliver(writer, received, c.BILL_STATE_OVER)
  pay(received, 0.3)
  shipAndDeliver(writer, dropped, c.BILL_STATE_OVER, 0.5)
  // Just 25 of the 50 plain pieces were shipped, so the final state is assigned by hand after the
  // delivery.
  dropped.billstate = c.BILL_STATE_FORCEOVER
}
