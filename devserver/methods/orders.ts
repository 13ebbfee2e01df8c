import * as c from '@/core/constants'
import { addLogEntry } from '../customers/journal'
import { setDeliveryState, now, shipOrder } from '../ledger'
import { Refusal } from '../refusal'
import { requireRight } from '../rights'
import { requireBill } from './bills'
import type { Caller, CallerMethods } from './caller'

/**
 * Marks a delivery as sent or received. Staff with a right to orders or deliveries may do this for deliveries
 * of others, too.
 */
function changeDeliveryState(caller: Caller, billid: number, billstate: number) {
  requireRight(caller, c.ACTION_PLQ_ORDER_EDIT, c.ACTION_PLQ_OUT_EDIT)
  const { company, person } = caller
  const delivery = company.bills.find(({ id }) => id === Number(billid))
  if (delivery?.billtype !== c.PLQ_OUT_BILLTYPE) throw new Refusal('单据不存在！')
  const order = setDeliveryState(company, delivery, billstate)
  const step = billstate === c.BILL_STATE_SENDED ? '发货' : '收货'
  addLogEntry(order, person.name, step, delivery.number)
}

export const orderMethods: CallerMethods = {
  plqCenterOrderSend(caller, { billid, ...shipment }) {
    const { company, person, world } = caller
    const order = requireBill(caller, billid)
    if (order.billtype !== c.PLQ_ORDER_BILLTYPE) throw new Refusal('单据不存在！')
    const sender = { ...person, time: now(), nextId: () => world.nextId++ }
    const delivery = shipOrder(company, order, shipment, sender)
    // With the setting `dhd_out_stock`, goods are packed first, and staff mark the delivery as sent later.
    if (!Number(company.system.dhd_out_stock))
      setDeliveryState(company, delivery, c.BILL_STATE_SENDED)
    addLogEntry(order, person.name, '出库', delivery.number)
    return delivery.id
  },
  plqCenterOutSend: (caller, { billid }) =>
    changeDeliveryState(caller, billid, c.BILL_STATE_SENDED),
  plqCenterOutOver: (caller, { billid }) => changeDeliveryState(caller, billid, c.BILL_STATE_OVER),
}
